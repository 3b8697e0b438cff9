/*
 * Reads through real files and links, to show which addresses lead to content and which to
 * undefined.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { LocalFiles } from './LocalFiles.ts';

const files = new LocalFiles('own://page');
let folder: string;

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'velkor-files-'));
  const page = join(folder, 'page');
  mkdirSync(page);
  // It lies one level above the published folder. The encoded `../` decodes to a step up from the
  // root, which stays at the root, so the file is looked for inside `page` and not found.
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  writeFileSync(join(page, 'a b.html'), 'page');
  // Some installations consist of links.
  writeFileSync(join(folder, 'stored.txt'), 'stored');
  symlinkSync(join(folder, 'stored.txt'), join(page, 'link.txt'));
  // From here on `page` is the root of the addresses; a read before this would have no folder.
  files.publishPage(join(page, 'a b.html'));
});

afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ['own://page/a%20b.html?query', 'page'],
  ['own://page/%2e%2e%2fsecret.txt', undefined],
  ['own://page/link.txt', 'stored'],
  ['own://page/a%20b.html%00', undefined],
  ['own://other/a%20b.html', undefined],
  ['own://page:8080/a%20b.html', undefined],
  ['https://page/a%20b.html', undefined],
])('%s has the content %s', async (address, content) => {
  expect((await files.read(address))?.content.toString()).toBe(content);
});
