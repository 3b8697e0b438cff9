/*
 * Checks that the file of addresses lists exactly the placeholders that the sources use, and that
 * filling in replaces only those with an address. The first test reads the repository's own files,
 * the second brings its own addresses.
 */
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { root } from '../setup.mjs';
import { addressesFile, fillInAddresses } from './fillInAddresses.mjs';

test('the publisher can enter an address for each placeholder of the sources', () => {
  const files = globSync(['packages/*/src/**/*.{ts,json,svelte}', 'extensions/*/{package.json,src/**/*.*}'], {
    cwd: root,
    exclude: file => /\.test\.ts$/.test(file) || file === 'addresses.json',
  });
  const texts = files.map(file => readFileSync(join(root, file), 'utf-8'));
  // The match ends with the host, so addresses with different paths count as one placeholder. A
  // text without a match gives null, hence the empty list.
  const used = new Set(texts.flatMap(text => text.match(/https?:\/\/([\w-]+\.)*velkor\.example/g) ?? []));
  const placeholders = Object.keys(JSON.parse(readFileSync(addressesFile, 'utf-8')));
  expect([...used].sort()).toEqual(placeholders.sort());
});

test('puts the addresses that are entered in place of their placeholders', () => {
  const addresses = {
    'https://velkor.example': 'https://acme.com/velkor/',
    'https://code.velkor.example': '',
  };
  // The entered address ends with a slash and a path follows here, so a slash left in place would
  // show up doubled.
  const text = 'https://velkor.example/docs, https://code.velkor.example/issues';
  expect(fillInAddresses(text, addresses)).toBe(
    'https://acme.com/velkor/docs, https://code.velkor.example/issues',
  );
});
