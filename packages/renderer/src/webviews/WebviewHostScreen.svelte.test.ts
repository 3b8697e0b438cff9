/*
 * Checks the screen that shows one extension page in a `webview` element. A plain browser gives
 * that element no operations, so the first test attaches stubs and dispatches the shell's events
 * itself, while `page.send` plays the main process. The second test changes the shared `webviews`
 * store and watches the route.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { router } from '../navigation/Router.ts';
import { page } from '../testing/fakePage.ts';
import WebviewHostScreen from './WebviewHostScreen.svelte';
import { webviews } from './webviews.ts';

const board = { viewType: 'board', sourcePath: '/ext', html: '', name: 'Board', uuid: 'abc', state: {} };

test('hands its webview what is for it, and tells whether the user sees it', async () => {
  page.answer({
    getWebviewPreloadPath: async () => 'file:///bridge.js',
    getWebviewRegistryHttpPort: async () => 44_000,
    makeDefaultWebviewVisible: async () => {},
    registerWebviewDevTools: async () => {},
    cleanupWebviewDevTools: async () => {},
  });
  webviews.set([
    { ...board, id: '1' },
    { ...board, id: '2' },
  ]);
  const screen = await render(WebviewHostScreen, { id: '2' });
  const view = await vi.waitFor(() => {
    const element = screen.container.querySelector('webview');
    if (!element) throw new Error('There is no view');
    return element;
  });
  // The `uuid` becomes the first part of the host, the port is the one answered above, and the
  // `id` goes along as a parameter.
  expect(view.getAttribute('src')).toBe('http://abc.webview.localhost:44000/?webviewId=2');
  expect(view.getAttribute('httpreferrer')).toBe('http://abc.webview.localhost:44000/');

  // As the shell does when the view is ready.
  const [send, openDevTools] = [vi.fn(), vi.fn()];
  Object.assign(view, { send, openDevTools, getWebContentsId: () => 7 });
  // Comes before `dom-ready` and is expected to be dropped, not delivered later: it is missing
  // from the calls checked below.
  page.send('webview-post-message', { id: '2', message: 'too early' });
  view.dispatchEvent(new Event('dom-ready'));
  // Each event is sent for both pages, but only those for `2`, the page shown, may have an effect.
  for (const id of ['1', '2']) {
    page.send('webview-post-message', { id, message: { to: id } });
    page.send('webview-update:html', { id, html: id });
    page.send('dev-tools:open-webview', id);
  }
  expect(send.mock.calls).toEqual([
    ['webview-post-message', { message: { to: '2' } }],
    ['webview-update-html', '2'],
  ]);
  expect(openDevTools).toHaveBeenCalledOnce();
  view.dispatchEvent(new Event('devtools-opened'));

  await screen.unmount();
  expect(vi.mocked(window.makeDefaultWebviewVisible).mock.calls).toEqual([['2'], ['']]);
  expect(window.registerWebviewDevTools).toHaveBeenCalledWith(7);
  // Happens only because `devtools-opened` was dispatched before the screen went away. The 7 is
  // what `getWebContentsId` gave.
  expect(window.cleanupWebviewDevTools).toHaveBeenCalledWith(7);
});

test('follows the page of an extension that starts again', async () => {
  page.answer({
    getWebviewPreloadPath: async () => 'file:///bridge.js',
    getWebviewRegistryHttpPort: async () => 44_000,
    makeDefaultWebviewVisible: async () => {},
  });
  const other = { ...board, id: '2' };
  webviews.set([{ ...board, id: '1' }, other]);
  router.goto('/webviews/1');
  const screen = await render(WebviewHostScreen, { id: '1' });
  webviews.set([other]);
  await expect.element(screen.getByText('Board is closed')).toBeVisible();
  // The route stays on the closed page, so that the screen can still follow when a successor
  // appears.
  expect(get(router).path).toBe('/webviews/1');
  // Page `2` differs from `1` only in its id too, but it was there all along. The screen has to
  // follow the newly added `3`.
  webviews.set([other, { ...board, id: '3' }]);
  await expect.poll(() => get(router).path).toBe('/webviews/3');
});
