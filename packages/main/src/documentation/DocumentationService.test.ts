/*
 * Runs DocumentationService against a local web server whose answers each test chooses. The server
 * notes each request, so the tests can tell a cached list from one that was read again, and the
 * recording sender shows what the page was told.
 */
import { createServer } from 'node:http';
import { listen } from '@velkor-desktop/testing/listen';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DocumentationService } from './DocumentationService.ts';

/**
 * Compared by identity below: the service has to hand out this very array, not a copy.
 */
const fallback = [
  { id: 'intro', name: 'Introduction', description: '', url: 'https://example.com', category: '' },
];

/** A service whose website answers with these bodies, or with an error where there is none. */
async function openService(bodies: Record<string, unknown>) {
  const requests: string[] = [];
  const server = createServer(({ url = '' }, response) => {
    requests.push(url);
    // A path without a body gets status 404 and an empty answer.
    response.writeHead(url in bodies ? 200 : 404).end(JSON.stringify(bodies[url]));
  });
  const port = await listen(server);
  const links = ['Documentation', 'Tutorial'].map(category => ({
    link: `http://127.0.0.1:${port}/${category}`,
    category,
  }));
  const apiSender = new RecordingApiSender();
  return {
    service: new DocumentationService(apiSender, { documentation: { links, fallback } }),
    requests,
    apiSender,
    port,
  };
}

test('lists each page of the website once, and reads it once', async () => {
  // 'Pods' is in both feeds, and two entries are no pages: one lacks an address, one is null. Of
  // five entries, two remain.
  const { service, requests, apiSender } = await openService({
    '/Documentation': [{ name: 'Pods', url: 'https://example.com/pods' }, { name: 'No address' }, null],
    '/Tutorial': [
      { name: 'Pods', url: 'https://example.com/tutorial/pods' },
      { name: 'Kind', url: 'https://example.com/kind' },
    ],
  });
  // The second call comes while the first is still reading, and has to share its promise: two
  // links, two requests.
  const [items] = await Promise.all([service.getDocumentationItems(), service.getDocumentationItems()]);
  expect(items).toEqual([
    {
      id: '9836b5eeec47f42e8de670bb7e497b65524f396c2abfcc91447652abd5aa3750',
      name: 'Pods',
      description: 'Documentation: Pods',
      url: 'https://example.com/pods',
      category: 'Documentation',
    },
    expect.objectContaining({ name: 'Kind', description: 'Tutorial: Kind', category: 'Tutorial' }),
  ]);
  expect(requests).toHaveLength(2);

  // A refresh reads both links again, which makes four requests, and tells the page once.
  await service.refreshDocumentation();
  expect(requests).toHaveLength(4);
  expect(apiSender.dataOf('documentation-updated')).toHaveLength(1);
});

// The cases fail at different steps: at the HTTP status, at the check for an array, at the check
// for empty feeds, and after the entries without an address were dropped. Just the empty feeds are
// a warning.
test.each([
  ['is not there', {}, 'error'],
  ['has no lists', { '/Documentation': {}, '/Tutorial': [] }, 'error'],
  ['has empty lists', { '/Documentation': [], '/Tutorial': [] }, 'warn'],
  ['has lists without addresses', { '/Documentation': [{ name: 'Pods' }], '/Tutorial': [] }, 'error'],
] as const)(
  'lists the main pages, and writes one line, when the website %s',
  async (_case, bodies, level) => {
    const { service } = await openService(bodies);
    const log = vi.spyOn(console, level).mockReturnValue();
    onTestFinished(() => log.mockRestore());
    expect(await service.getDocumentationItems()).toBe(fallback);
    expect(log).toHaveBeenCalledOnce();
  },
);

// Calls the fetching method directly, because getDocumentationItems turns this error into a log
// line and the main pages.
test('says which address failed, and how', async () => {
  const { service, port } = await openService({});
  const address = `http://127.0.0.1:${port}/docs.json`;
  await expect(service.fetchJsonContent(address)).rejects.toThrow(
    `Failed to fetch ${address}: HTTP 404: Not Found`,
  );
});
