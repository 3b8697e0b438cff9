/*
 * Checks that the API version offered satisfies the range that each bundled extension's manifest
 * asks for under engines.
 */
import { globSync, readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { satisfies } from 'semver';
import { expect, test } from 'vitest';
import { ExtensionApiVersion } from './ExtensionApiVersion.ts';

/**
 * Five steps up from this folder: extensions, src, main, packages, then the root.
 */
const root = join(import.meta.dirname, '..', '..', '..', '..', '..');
const manifests = globSync(join(root, 'extensions', '*', 'package.json'));

test.each(manifests.map(path => [basename(dirname(path)), path]))('fits the extension %s', (_name, path) => {
  const { engines } = JSON.parse(readFileSync(path, 'utf-8'));
  expect(satisfies(new ExtensionApiVersion().getApiVersion(), engines['velkor-desktop'])).toBe(true);
});
