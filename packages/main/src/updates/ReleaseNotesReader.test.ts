/*
 * Checks where the reader finds release notes and which page it opens, using a real HTTP server on
 * the local machine. That server plays both the product's web site and its source repository, and
 * a recording shell notes the addresses that would go to the browser.
 */
import { createServer } from 'node:http';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { listen } from '@velkor-desktop/testing/listen';
import { expect, test } from 'vitest';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { product } from '../product/product.ts';
import { ReleaseNotesReader } from './ReleaseNotesReader.ts';

const { releaseNotes } = product;
const notes = { image: 'data:,', blog: 'blog', title: 'New', summary: 'All *new*' };

/** Reads for the version 1.2.3 on a web site that has these pages. */
async function openReader(pages: Record<string, string | undefined>, own = releaseNotes) {
  // The key alone decides the status, so a page with an empty body still answers 200 and any other
  // address 404.
  const server = createServer(({ url = '' }, response) => {
    response.statusCode = url in pages ? 200 : 404;
    response.end(pages[url]);
  });
  const site = `http://127.0.0.1:${await listen(server)}`;
  const shell = new RecordingShell();
  const reader = new ReleaseNotesReader(shell, new ExternalLinks(shell), {
    releaseNotes: own,
    website: site,
    repository: `${site}/code`,
  });
  return { reader, shell, site };
}

/**
 * The blog has one page for 1.2 as a whole, while the release is tagged with the full 1.2.3.
 */
const blog = '/blog/velkor-desktop-release-1.2';
const release = '/code/releases/tag/v1.2.3';

// In order: published notes, only a release page, and nothing at all. The last has no notesPage,
// so its empty notesURL comes from found.
test.each([
  {
    pages: { '/release-notes/1.2.json': JSON.stringify(notes) },
    found: { releaseNotesAvailable: true, notes },
    notesPage: blog,
  },
  { pages: { [release]: '' }, found: { releaseNotesAvailable: false }, notesPage: release },
  { pages: {}, found: { releaseNotesAvailable: false, notesURL: '' } },
])('with the pages $pages it finds $found', async ({ pages, found, notesPage }) => {
  const { reader, site } = await openReader(pages);
  expect(await reader.getReleaseNotes()).toEqual({
    ...(notesPage && { notesURL: site + notesPage }),
    ...found,
  });
});

// The server has no pages here, so any lookup there would end without notes.
test('the notes of the product itself need no web site', async () => {
  const { reader } = await openReader({}, { ...notes, url: 'https://example.com/notes' });
  const expected = { releaseNotesAvailable: true, notesURL: 'https://example.com/notes', notes };
  expect(await reader.getReleaseNotes()).toEqual(expected);
});

// The second case serves no release page either: it is opened without being asked for first.
test.each([
  { pages: { [blog]: '' }, opened: blog },
  { pages: {}, opened: release },
])('with the pages $pages it opens $opened', async ({ pages, opened }) => {
  const { reader, shell, site } = await openReader(pages);
  await reader.openReleaseNotes('1.2.3');
  expect(shell.callsOf('openExternal')).toEqual([[site + opened]]);
});
