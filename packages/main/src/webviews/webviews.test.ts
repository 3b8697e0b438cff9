/*
 * Runs the registry together with a real HTTP server and a sender that records what would go to
 * the page. The first two tests follow messages, state and visibility through the panels without
 * starting the server. The last two start it and check who can listen on its port and which files
 * it hands out.
 */
import { once } from 'node:events';
import { mkdir, writeFile } from 'node:fs/promises';
import { createServer, request } from 'node:http';
import { join } from 'node:path';
import { Uri } from '@velkor-desktop/core-api/uri';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { WebviewHttpServer } from './WebviewHttpServer.ts';
import { WebviewRegistry } from './WebviewRegistry.ts';

let apiSender: RecordingApiSender;
let server: WebviewHttpServer;
let registry: WebviewRegistry;
let folder: string;

// A fresh registry for each test makes the first panel's id '0', which the tests below count on.
beforeEach(async () => {
  for (const method of ['log', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  onTestFinished(() => void vi.restoreAllMocks());
  apiSender = new RecordingApiSender();
  server = new WebviewHttpServer();
  registry = new WebviewRegistry(apiSender, server);
  folder = await createTemporaryFolder();
});

/**
 * The extension's folder is `a` within the temporary folder; the file test fills it. The view type
 * `board` comes back in the error messages.
 */
function createPanel(title: string) {
  const extension = { id: 'acme.a', label: 'A', version: '1', publisher: 'acme', name: 'a' };
  return registry.createWebviewPanel({ ...extension, extensionPath: join(folder, 'a') }, 'board', title);
}

test('an extension and its page hear of each other until the panel is disposed', async () => {
  const panel = createPanel('Board');
  const { webview } = panel;
  const received = vi.fn();
  webview.onDidReceiveMessage(received);
  webview.html = '<p>Hi</p>';
  webview.html = '<p>Hi</p>';
  webview.options = { a: 1 };
  // An equal but different object: options are compared by content, so the list of sent messages
  // below has one update for both.
  webview.options = { a: 1 };
  expect(await webview.postMessage({ text: 'hello' })).toBe(true);
  registry.postMessageToWebview('0', { data: { text: 'hi' } });
  // No panel has this id, so the listener must not hear of it.
  registry.postMessageToWebview('7', { data: 'lost' });
  registry.updateWebviewState('0', { note: 1 });
  panel.title = 'New';

  expect(received.mock.calls).toEqual([[{ text: 'hi' }]]);
  expect(registry.listWebviews()).toMatchObject([
    { id: '0', name: 'New', html: '<p>Hi</p>', state: { note: 1 } },
  ]);
  // The webview alone is disposed here: its panel stays listed, with the last HTML.
  webview.dispose();
  expect(registry.listWebviews()).toMatchObject([{ id: '0', html: '<p>Hi</p>' }]);
  panel.dispose();
  panel.dispose();
  expect(await webview.postMessage('late')).toBe(false);
  expect(() => webview.html).toThrow('The webview coming from board has been disposed.');
  expect(() => panel.reveal()).toThrow('The webview panel board/New has been disposed.');
  expect(registry.listWebviews()).toEqual([]);
  // The exact list also proves what was not sent: nothing for the repeated HTML and options, the
  // late message or the second disposal.
  expect(apiSender.sent.map(({ name }) => name)).toEqual([
    'webview-create',
    'webview-update:html',
    'webview-update:options',
    'webview-post-message',
    'webview-panel-update:title',
    'webview-delete',
  ]);
  expect(createPanel('Next').internalId).toBe('1');
});

test('tells the extension which panel is seen', () => {
  const panels = [createPanel('A'), createPanel('B')];
  const changes: string[] = [];
  for (const panel of panels) {
    // The listener reads `visible` during the event, so the panel must have stored the new value
    // by then.
    panel.onDidChangeViewState(() => changes.push(`${panel.title} ${panel.visible}`));
  }
  // The first '0' shows A and the second changes nothing. Then '1' hides A and shows B, and the
  // empty id hides B.
  for (const id of ['0', '0', '1', '']) registry.makeDefaultWebviewVisible(id);
  expect(changes).toEqual(['A true', 'A false', 'B true', 'B false']);
});

test('no other program can answer where pages look for their files', async () => {
  await server.start();
  onTestFinished(() => server.stop());
  for (const address of ['127.0.0.1', '::1']) {
    const other = createServer().listen(server.port, address);
    onTestFinished(() => void other.close());
    // `once` rejects when the server emits an error instead. The pattern fits both an address in
    // use and one that the machine doesn't have, as `::1` without IPv6.
    await expect(once(other, 'listening')).rejects.toThrow(/EADDR/);
  }
});

test('a page gets the files of its own extension only', async () => {
  await server.start();
  onTestFinished(() => server.stop());
  // The second folder's name begins with the first's, so comparing paths by their beginning alone
  // would let its files through.
  for (const name of ['a', 'a-other']) await mkdir(join(folder, name));
  // The percent sign, space, hash and umlaut each have to survive the way into an address and
  // back; the leading dot makes it a hidden file.
  await writeFile(join(folder, 'a', '.100% # ü.css'), 'p {}');
  await writeFile(join(folder, 'a-other', 'secret'), 'secret');
  const { webview } = createPanel('Board');
  const { uuid } = webview;
  // The `host` header says whose files are wanted, while the connection itself goes to localhost,
  // so no subdomain has to be resolved.
  const get = (path: string, host = uuid, headers: object = { referer: 'http://x/' }) =>
    new Promise<string>((resolve, reject) => {
      const options = { port: server.port, path, headers: { host: `${host}.webview.localhost`, ...headers } };
      request(options, async response => {
        resolve(`${response.statusCode} ${(await response.toArray()).join('')}`);
      })
        .on('error', reject)
        .end();
    });

  const address = webview.asWebviewUri(Uri.file(join(folder, 'a', '.100% # ü.css')));
  expect(address.authority).toBe(`${uuid}.webview.localhost:${server.port}`);
  expect(await get(address.path)).toBe('200 p {}');
  for (const path of ['/', '/media/']) {
    expect(webview.asWebviewUri(Uri.file(join(folder, 'a', path))).path).toBe(path);
  }
  expect(await get('/?webviewId=0')).toBe('200 <html></html>');
  // The same address without a referer is refused.
  expect(await get(address.path, uuid, {})).toBe('500 invalid request');
  expect(await get(address.path, uuid.toUpperCase())).toBe('404 not found');
  expect(await get(address.path, '00000000-0000-4000-8000-000000000000')).toBe('500 missing parameter');
  // In turn: two ways of encoding a path to the neighbouring folder, a broken escape, a file that
  // isn't there, and an encoded dot, which means the folder itself.
  for (const path of ['/%2e%2e/a-other/secret', '/..%2fa-other%2fsecret', '/%', '/missing', '/%2e']) {
    expect(await get(path)).toBe('404 not found');
  }
  expect(() => webview.asWebviewUri(Uri.parse('ftp://a/b'))).toThrow(
    'The resource ftp://a/b is not supported.',
  );
});
