/*
 * Plays the part of the shell with fake pages: it emits the two attach events on a guarded page
 * and checks what `EmbeddedViews` makes of them. The tests cover the preferences forced on a view,
 * the requests it may make, and the views that are refused.
 */
import type { EmbeddedViewPreferences } from '@velkor-desktop/shell/Page';
import { FakePage } from '@velkor-desktop/shell/testing/FakePage';
import { beforeEach, expect, test, vi } from 'vitest';
import { EmbeddedViews } from './EmbeddedViews.ts';

const WEBVIEW = '/opt/bridge-webview/index.js';
const DOCKER = '/opt/bridge-docker-extension/index.js';

let host: FakePage;
let views: EmbeddedViews;

beforeEach(() => {
  host = new FakePage();
  views = new EmbeddedViews({
    webview: WEBVIEW,
    'docker-extension': DOCKER,
  });
  views.guard(host);
});

/** As if the page added a view; answers the view's page, if the view was allowed. */
function attach(attributes: Record<string, string>, preferences: EmbeddedViewPreferences = {}) {
  // The guard refuses a view by calling `preventDefault`, so a call on this mock means that no
  // view follows.
  const event = { preventDefault: vi.fn() };
  // The guard changes the preferences object in place, which lets a test look at its own object
  // afterwards.
  host.emit('will-attach-webview', event, preferences, attributes);
  if (event.preventDefault.mock.calls.length > 0) return undefined;
  const view = new FakePage(host);
  host.emit('did-attach-webview', {}, view);
  return view;
}

test('a view with a bridge script is cut off from the system, and may ask what its kind needs', () => {
  // Each switch starts opposite to what the guard has to make of it.
  const preferences = {
    preload: WEBVIEW,
    nodeIntegration: true,
    contextIsolation: false,
    disablePopups: true,
  };
  // As Electron passes the attributes that an element doesn't have.
  const view = attach(JSON.parse('{"allowpopups": false, "nodeintegration": false}'), preferences);
  expect(preferences).toMatchObject({ nodeIntegration: false, contextIsolation: true, sandbox: true });
  // Its links for new windows reach the handler.
  expect(preferences.disablePopups).toBe(false);
  const mayRequest = (channel: string, ...args: unknown[]) => view && views.mayRequest(view, channel, args);
  expect(mayRequest('colorRegistry:listColors')).toBe(true);
  // The same channel is allowed or refused by its argument: the appearance setting may be read,
  // the proxy may not.
  expect(mayRequest('configuration-registry:getConfigurationValue', 'preferences.appearance')).toBe(true);
  expect(mayRequest('configuration-registry:getConfigurationValue', 'proxy.http')).toBe(false);
  expect(mayRequest('docker-plugin-adapter:exec')).toBe(false);
});

/**
 * The owner is the decoded parameter: `a%2Fb` becomes `a/b`.
 */
const DOCKER_PAGE = 'http://b.webview.localhost:44000/ui.html?extensionName=a%2Fb';

test.each([
  ['webviewRegistry:post-message', WEBVIEW, 'http://a.webview.localhost:44000/?webviewId=7', '7'],
  ['docker-plugin-adapter:exec', DOCKER, DOCKER_PAGE, 'a/b'],
  ['docker-plugin-adapter:execWithOptions', DOCKER, DOCKER_PAGE, 'a/b'],
])('%s is only for whose page it is', (channel, preload, src, owner) => {
  const view = attach({ src }, { preload });
  if (!view) throw new Error('The view was refused');
  // The view moves to an address that names somebody else. Its owner must stay the one from the
  // `src` it was attached with.
  view.url = 'http://a.webview.localhost/?webviewId=8&extensionName=other';
  expect(views.ownerOf(view)).toBe(owner);
  expect(views.mayRequest(view, channel, [owner])).toBe(true);
  // Naming another owner is refused, and so is naming none.
  for (const args of [['8'], ['other'], []]) expect(views.mayRequest(view, channel, args)).toBe(false);
});

// An empty string is an attribute that is present without a value, so it counts as set, unlike the
// `false` in the first test.
test.each([
  ['another script', {}, '/tmp/other.js'],
  ['no script', {}, undefined],
  ['pop-ups', { allowpopups: '' }, WEBVIEW],
  ['access to the system', { nodeintegration: '' }, WEBVIEW],
])('a view with %s is refused', (_case, attributes: Record<string, string>, preload) => {
  // Keeps the expected error out of the output and counts it: one report for each refusal.
  const report = vi.spyOn(console, 'error').mockReturnValue();
  expect(attach(attributes, { preload })).toBeUndefined();
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
});
