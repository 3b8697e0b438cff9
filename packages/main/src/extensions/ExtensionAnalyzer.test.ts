/*
 * Checks what the analyzer makes of manifests that are faulty, incomplete, absent or unreadable.
 * Each test writes a real folder to disk and reads it back through `ExtensionAnalyzer`; `analyze`
 * does both for the tests that only vary the manifest.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { writeExtension } from '@velkor-desktop/testing/writeExtension';
import { beforeEach, expect, test, vi } from 'vitest';
import { ExtensionAnalyzer } from './ExtensionAnalyzer.ts';

beforeEach(() => {
  // The analyzer reports its findings on the console, which stays quiet here. Vitest runs the
  // returned function after each test.
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  return () => vi.restoreAllMocks();
});

async function analyze(manifest: Record<string, unknown>) {
  const extensionPath = await writeExtension(await createTemporaryFolder(), manifest);
  return new ExtensionAnalyzer().analyzeExtension({ extensionPath, removable: true });
}

test('keeps what is sound in a faulty manifest', async () => {
  const { manifest, error } = await analyze({
    homepage: 5,
    extra: 'kept',
    extensionDependencies: 'acme.other',
    contributes: {
      commands: { command: 'no list' },
      configuration: {
        properties: { 'sample.path': { type: 'file', default: '/x' }, 'sample.on': { type: 'boolean' } },
      },
      menus: {
        'dashboard/image': [{ command: 'scan' }, 'push', { command: 'push', title: 5, more: 'dropped' }],
      },
      onboarding: { title: 'Set up', steps: [{ id: 'startView' }] },
    },
  });
  expect(error).toBeUndefined();
  expect(manifest).toMatchObject({ name: 'sample', extra: 'kept' });
  expect(manifest.homepage).toBeUndefined();
  expect(manifest.extensionDependencies).toBeUndefined();
  // Only the broken part goes, not what surrounds it: `commands` is no list and is dropped whole,
  // the setting of type `file` loses its type but keeps its default, and the menu loses the bare
  // text `push`. A title that is absent or a number becomes an empty text.
  expect(manifest.contributes).toEqual({
    configuration: {
      title: '',
      properties: { 'sample.path': { default: '/x' }, 'sample.on': { type: 'boolean' } },
    },
    menus: {
      'dashboard/image': [
        { command: 'scan', title: '' },
        { command: 'push', title: '' },
      ],
    },
    onboarding: { title: 'Set up', steps: [{ id: 'startView', title: '' }], enablement: '' },
  });
});

// An empty text, an entry that isn't there and one of the wrong type all count as missing.
test.each([{ description: '' }, { publisher: undefined }, { version: 1 }])(
  'finds an extension with %o incomplete',
  async entries => {
    expect((await analyze(entries)).error).toContain('missing required manifest entry');
  },
);

test('answers for a folder without a manifest, and fails where there is nothing to read', async () => {
  const folder = await createTemporaryFolder();
  const analyzer = new ExtensionAnalyzer();
  const extension = await analyzer.analyzeExtension({ extensionPath: folder, removable: false });
  expect(extension).toMatchObject({
    id: '<unknown>',
    error: expect.stringContaining('without package.json'),
  });

  const manifest = join(folder, 'package.json');
  await writeFile(manifest, '{');
  await expect(analyzer.analyzeExtension({ extensionPath: folder, removable: false })).rejects.toThrow(
    `${manifest} isn't valid JSON`,
  );
  // The first folder still has the broken manifest and the second doesn't exist. Both analyses
  // reject, and the list comes back empty instead of failing.
  const folders = [folder, join(folder, 'nowhere')];
  expect(
    await analyzer.analyzeExtensions(folders.map(extensionPath => ({ extensionPath, removable: true }))),
  ).toEqual([]);
});
