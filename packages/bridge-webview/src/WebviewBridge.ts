import { ask } from '@velkor-desktop/core-api/bridge/ask';
import { colors } from '@velkor-desktop/core-api/bridge/colors';
import { configuration } from '@velkor-desktop/core-api/bridge/configuration';
import { webviewPage } from '@velkor-desktop/core-api/bridge/webviewPage';
import { webviews } from '@velkor-desktop/core-api/bridge/webviews';
import type { WebviewInfo } from '@velkor-desktop/core-api/webview-info';
import type { BridgeHost } from '@velkor-desktop/shell/bridge/BridgeHost';

const STYLE_ID = 'velkor-desktop-colors-styles';

/** Fills the page of one webview, and gives it the function `acquireVelkorDesktopApi`. Lives for one load of the page. */
export class WebviewBridge {
  readonly #host: BridgeHost;
  readonly #invoke: BridgeHost['invoke'];
  readonly #id: string;
  readonly #prefersDark = matchMedia('(prefers-color-scheme: dark)');
  #webview: WebviewInfo | undefined;
  #isApiAcquired = false;

  constructor(host: BridgeHost, id: string) {
    this.#host = host;
    this.#invoke = host.invoke.bind(host);
    this.#id = id;
  }

  async init(): Promise<void> {
    // A document that is only written anew keeps its scripts' variables and timers, and runs no module twice.
    this.#host.on('webview-update-html', html => {
      // On a busy machine the page can have been opened with a text of which it is told only now.
      if (html !== this.#webview?.html) location.reload();
    });
    this.#host.on('webview-post-message', message => {
      const data = typeof message === 'object' && message && 'message' in message && message.message;
      dispatchEvent(new MessageEvent('message', { data }));
    });
    this.#host.publish({ acquireVelkorDesktopApi: () => this.buildApi() });

    const css = this.#createCssForColors();
    await new Promise(resolve => addEventListener('DOMContentLoaded', resolve, { once: true }));
    // Not before, since only from now on the window tells of another text.
    const all = await ask(this.#invoke, webviews, 'listWebviews');
    this.#webview = all.find(({ id }) => id === this.#id);
    if (!this.#webview) return;
    this.#changeContent(this.#webview.html, await css);
    this.#prefersDark.addEventListener('change', async () => {
      const css = await this.#createCssForColors();
      const style = document.getElementById(STYLE_ID);
      if (!css || !(style instanceof HTMLStyleElement)) return;
      // The rule, since the page's own content policy may forbid to change the text.
      style.sheet?.deleteRule(0);
      style.sheet?.insertRule(css);
    });
  }

  buildApi(): object {
    if (this.#isApiAcquired) {
      throw new Error('An instance of the Velkor Desktop API has already been acquired');
    }
    this.#isApiAcquired = true;
    let state: unknown = this.#webview?.state ?? {};
    return {
      getState: () => state,
      setState: async (next: unknown) => {
        state = next;
        ask(this.#invoke, webviewPage, 'updateWebviewState', this.#id, next).catch((error: unknown) =>
          console.error('Error while updating the state', error),
        );
      },
      postMessage: (data: unknown) => {
        ask(this.#invoke, webviewPage, 'postMessageToWebview', this.#id, {
          command: 'onmessage',
          data,
        }).catch((error: unknown) => console.error('Error while posting message', error));
      },
    };
  }

  /** The colours are there from the start, so that nothing flickers, and win over those that the page has in case of need. */
  #changeContent(html: string, css: string): void {
    const page = new DOMParser().parseFromString(html, 'text/html');
    const style = page.createElement('style');
    Object.assign(style, { id: STYLE_ID, type: 'text/css', media: 'screen', textContent: css });
    // The page's own content policy holds for all that follows it, and may forbid them.
    if (page.querySelector('meta[http-equiv="content-security-policy" i]')) page.head.prepend(style);
    else page.head.append(style);
    document.open();
    document.write(`<!DOCTYPE html>\n${page.documentElement.outerHTML}`);
    document.close();
  }

  /** A page without them is still of use. */
  async #createCssForColors(): Promise<string> {
    try {
      const appearance = await ask(
        this.#invoke,
        configuration,
        'getConfigurationValue',
        'preferences.appearance',
      );
      const systemTheme = this.#prefersDark.matches ? 'dark' : 'light';
      const theme = typeof appearance === 'string' && appearance !== 'system' ? appearance : systemTheme;
      const [{ isDark }, list] = await Promise.all([
        ask(this.#invoke, colors, 'getThemeInfo', theme),
        ask(this.#invoke, colors, 'listColors', theme),
      ]);
      const lines = list.map(({ cssVar, value }) => `${cssVar}: ${value};`);
      return [':root {', `color-scheme: ${isDark ? 'dark' : 'light'};`, ...lines, '}'].join('\n');
    } catch (error: unknown) {
      console.error('Error while creating CSS for colors', error);
      return '';
    }
  }
}
