/*
 * Connects the requests of pages to the services that answer them. Listing the webviews is handled
 * apart from the rest, because its answer depends on which page asks.
 */
import { webviewPage } from '@velkor-desktop/core-api/bridge/webviewPage';
import { webviews } from '@velkor-desktop/core-api/bridge/webviews';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { EmbeddedViews } from '../window/EmbeddedViews.ts';
import type { DevToolsManager } from './DevToolsManager.ts';
import type { WebviewHttpServer } from './WebviewHttpServer.ts';
import type { WebviewRegistry } from './WebviewRegistry.ts';

interface WebviewServices {
  registry: WebviewRegistry;
  server: WebviewHttpServer;
  devTools: DevToolsManager;
  embeddedViews: EmbeddedViews;
}

export function handleWebviewRequests(
  requests: PageRequests,
  { registry, server, devTools, embeddedViews }: WebviewServices,
): void {
  requests.ipcHandle(webviews.channel('listWebviews'), sender => {
    // Undefined stands for the window's own page, which gets the whole list. A view whose address
    // named no owner has an empty string instead, which equals no panel's id, so its list is
    // empty.
    const own = embeddedViews.ownerOf(sender);
    const all = registry.listWebviews();
    // The page of one extension learns nothing of the others'.
    return own === undefined ? all : all.filter(({ id }) => id === own);
  });
  requests.answerSome(webviews, {
    makeDefaultWebviewVisible: (id: string) => registry.makeDefaultWebviewVisible(id),
    // Read at each request, so a port that the server gets later is still answered correctly.
    getWebviewRegistryHttpPort: () => server.port,
    getWebviewPreloadPath: () => embeddedViews.addressOfBridge('webview'),
    registerWebviewDevTools: (pageId: number) => devTools.registerDevTools(pageId),
    cleanupWebviewDevTools: (pageId: number) => devTools.cleanupDevTools(pageId),
  });
  requests.answer(webviewPage, registry);
}
