/*
 * Registers icons of made-up extensions against a recording sender and a test host, then checks
 * the list, the events and the warnings. The extension folders need not exist, since the registry
 * works on paths alone and doesn't open the fonts. Every test starts with an empty registry and a
 * silenced `console.warn`.
 */
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { IconRegistry } from './IconRegistry.ts';

const extension = { id: 'acme.kind', path: '/extensions/kind' };
let apiSender: RecordingApiSender;
let registry: IconRegistry;

beforeEach(() => {
  apiSender = new RecordingApiSender();
  registry = new IconRegistry(apiSender, createTestHost());
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  // Vitest runs a function returned from `beforeEach` after the test, so the calls counted on
  // `console.warn` don't carry over.
  return () => warn.mockRestore();
});

test('icons of one font share it; an id stays with the extension that had it first', () => {
  const fontPath = 'fonts/icons.woff2';
  registry.registerIconContribution(extension, {
    'kind-icon': { description: 'Kind', default: { fontPath, fontCharacter: '\\EA01' } },
    'kind-off': { default: { fontPath, fontCharacter: '\\EA02' } },
  });
  // The second extension asks for an id that is taken. Its font is new, because font ids start
  // with the extension's id, but the icon is turned away.
  registry.registerIconContribution(
    { id: 'acme.other', path: '/extensions/other' },
    { 'kind-icon': { default: { fontPath, fontCharacter: '\\EA03' } } },
  );

  const location = '/extensions/kind/fonts/icons.woff2';
  const font = {
    fontId: 'acme.kind-fonts/icons.woff2',
    src: [{ location, browserURL: `url('file://${location}')`, format: 'woff2' }],
  };
  expect(registry.listIcons()).toEqual([
    { id: 'kind-icon', definition: { description: 'Kind', fontCharacter: '\\EA01', font } },
    { id: 'kind-off', definition: { fontCharacter: '\\EA02', font } },
  ]);
  // The first extension's two icons cause one `font-update`, as the second finds the font there.
  // The last event is the other extension's font; no `icon-update` follows it.
  expect(apiSender.sent.map(({ name }) => name)).toEqual([
    'font-update',
    'icon-update',
    'icon-update',
    'font-update',
  ]);
  expect(console.warn).toHaveBeenLastCalledWith('Icon kind-icon already registered.');

  // The owner registers its id again, and the new glyph replaces the old one. The icon is deleted
  // and set anew, which moves it to the end of the list, so the check doesn't rely on its place.
  registry.registerIconContribution(extension, {
    'kind-icon': { default: { fontPath, fontCharacter: '\\EA04' } },
  });
  expect(registry.listIcons()).toContainEqual({
    id: 'kind-icon',
    definition: { fontCharacter: '\\EA04', font },
  });
});

test.each([
  [{}, 'Expected contributes.icons.default for icon id bad to be defined.'],
  [
    { default: { fontPath: 'icons.woff2', fontCharacter: '' } },
    'Expected contributes.icons.default.fontCharacter for icon id bad to be defined.',
  ],
  [
    { default: { fontCharacter: '\\EA01' } },
    'Expected contributes.icons.default.fontPath for icon id bad to be defined.',
  ],
  [
    { default: { fontPath: 'fonts/icons.ttf', fontCharacter: '\\EA01' } },
    `Expected contributes.icons.default.fontPath to have file extension 'woff2' but found 'ttf'."`,
  ],
  [
    // The sibling's name starts with the folder's own.
    { default: { fontPath: '../kind-other/icons.woff2', fontCharacter: '\\EA01' } },
    "Expected contributes.icons.default.fontPath for icon id bad to be included inside extension's folder (/extensions/kind).",
  ],
])('leaves out %j alone', (bad, warning) => {
  const good = { default: { fontPath: 'icons.woff2', fontCharacter: '\\EA01' } };
  registry.registerIconContribution(extension, { bad, good });
  // Exactly one warning shows that the good icon passed silently and that the bad one was dropped
  // before its font was registered.
  expect(console.warn).toHaveBeenCalledExactlyOnceWith(warning);
  expect(registry.listIcons().map(({ id }) => id)).toEqual(['good']);
});

// Percent codes are the characters' hexadecimal codes: `'` becomes `%27`, `#` becomes `%23` and
// `%` becomes `%25`. On Windows the backslashes turn into slashes first, and the drive's colon
// stays.
test.each([
  ['linux', "/home/o'neill/c#/100%", "url('file:///home/o%27neill/c%23/100%25/icons.woff2')"],
  ['win32', "C:\\Users\\O'Neill", "url('file://C:/Users/O%27Neill/icons.woff2')"],
] as const)('a browser on %s finds a font in %s', (platform, path, browserURL) => {
  registry = new IconRegistry(apiSender, createTestHost({ platform }));
  registry.registerIconContribution(
    { id: 'acme.kind', path },
    { icon: { default: { fontPath: 'icons.woff2', fontCharacter: '\\EA01' } } },
  );
  expect(registry.listIcons()[0]?.definition.font.src[0]?.browserURL).toBe(browserURL);
});
