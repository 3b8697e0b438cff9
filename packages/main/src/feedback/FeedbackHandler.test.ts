/*
 * Checks the address that a feedback issue becomes, without opening a browser: a recording shell
 * stands behind the real ExternalLinks, and the tests parse the last address it was given. The
 * host and the product's links can be replaced per test, so that platforms, length limits and a
 * placeholder tracker can be tried on one machine. Further tests cover the names of systems and
 * the refusal of an unknown one.
 */
import type { GitHubIssue } from '@velkor-desktop/core-api/feedback';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { expect, test } from 'vitest';
import type { Host } from '../host/Host.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { product } from '../product/product.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { FeedbackHandler } from './FeedbackHandler.ts';

/**
 * Sorted by name, ape comes before zoo, while the ids would give the opposite order. The stopped
 * one has to be left out.
 */
const extensions = [
  { id: 'acme.zoo', name: 'zoo', state: 'started' },
  { id: 'acme.asleep', name: 'asleep', state: 'stopped' },
  { id: 'zeta.ape', name: 'ape', state: 'started' },
] as const;

const issue: GitHubIssue = {
  category: 'bug',
  title: 'Broken & slow',
  description: 'It breaks',
  includeSystemInfo: true,
  includeExtensionInfo: true,
};

const issues = 'https://github.com/acme/app/issues';

function createHandler(host: Partial<Host> = {}, links = { ...product.GitHubFeedbackLinks, issues }) {
  const shell = new RecordingShell();
  const list = { listExtensions: async () => extensions };
  const parts = { ...product, GitHubFeedbackLinks: links };
  const handler = new FeedbackHandler(list, new ExternalLinks(shell), createTestHost(host), parts);
  const openedFields = async (change: Partial<GitHubIssue>) => {
    await handler.openGitHubIssue({ ...issue, ...change });
    // The last call counts, since one handler may open several addresses in a test.
    const [address = ''] = shell.callsOf('openExternal').at(-1) ?? [];
    return new URL(String(address));
  };
  return { handler, shell, openedFields };
}

test('opens a bug report with what the user wants to tell', async () => {
  const { openedFields } = createHandler({ env: { FLATPAK_ID: 'io.velkor.desktop' } });
  const { origin, pathname, search, searchParams } = await openedFields({});
  expect(origin + pathname).toBe(`${issues}/new`);
  expect(search).toContain('title=Broken+%26+slow&');
  expect([...searchParams]).toEqual([
    ['title', 'Broken & slow'],
    ['template', 'bug_report.yml'],
    ['bug-description', 'It breaks'],
    ['os', 'Linux - 6.1.0 (flatpak)'],
    ['additional-context', '**Enabled Extensions**\n- zeta.ape\n- acme.zoo'],
  ]);
  const bare = await openedFields({ includeSystemInfo: false, includeExtensionInfo: false });
  expect([...bare.searchParams.keys()]).toEqual(['title', 'template', 'bug-description']);
});

test('opens nothing while the build has no issue tracker', async () => {
  // The product's own links are kept here. The description is beyond both limits, so the error
  // about the placeholder also shows that this check comes before the one of the length.
  const { handler, shell } = createHandler({}, product.GitHubFeedbackLinks);
  const page = `${product.GitHubFeedbackLinks.issues}/new`;
  const long = { ...issue, description: 'x'.repeat(10_000) };
  await expect(handler.openGitHubIssue(long)).rejects.toThrow(`${page} is a placeholder`);
  expect(shell.calls).toEqual([]);
});

test.each([
  ['win32', 2081],
  ['linux', 8000],
] as const)('on %s opens an address of up to %i characters', async (platform, limit) => {
  const { openedFields, shell } = createHandler({ platform });
  const { href } = await openedFields({ description: '' });
  // Each é takes six characters in the address, as %C3%A9, and repeat drops the fraction. With 100
  // characters left, 16 fit and use 96, and a 17th would need 102.
  const longest = 'é'.repeat((limit - href.length) / 6);
  await openedFields({ description: longest });
  await expect(openedFields({ description: `${longest}é` })).rejects.toThrow('too long for a link');
  // The refused third one never reached the shell.
  expect(shell.callsOf('openExternal')).toHaveLength(2);
});

test('opens a request for a feature without the system and the extensions', async () => {
  // Both include flags are still set in this issue, and the form for features ignores them.
  const { searchParams } = await createHandler().openedFields({ category: 'feature' });
  expect([...searchParams]).toEqual([
    ['title', 'Broken & slow'],
    ['template', 'feature_request.yml'],
    ['solution', 'It breaks'],
  ]);
});

test.each([
  ['win32', 'Windows 11 Pro - x64'],
  ['darwin', 'macOS 24.1.0 - x64'],
  ['freebsd', 'FreeBSD 24.1.0 - x64'],
  ['linux', 'Linux - 24.1.0'],
] as const)('names the system %s', (platform, name) => {
  const host = { platform, systemRelease: '24.1.0', systemVersion: 'Windows 11 Pro' };
  expect(createHandler(host).handler.getOsInfo()).toBe(name);
});

test('refuses a system whose name it doesn’t know', () => {
  // The name is worked out during construction, so making the handler already fails.
  expect(() => createHandler({ platform: 'aix' })).toThrow('unknown platform: aix');
});
