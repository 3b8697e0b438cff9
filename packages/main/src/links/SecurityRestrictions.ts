import type { Cancellable } from '@velkor-desktop/shell/Notices';
import type { Page } from '@velkor-desktop/shell/Page';
import type { Shell } from '@velkor-desktop/shell/Shell';
import type { EmbeddedViews } from '../window/EmbeddedViews.ts';
import type { ExternalLinks } from './ExternalLinks.ts';

/** The permissions that pages of an origin have; there are none. */
const ALLOWED_ORIGINS: ReadonlyMap<string, ReadonlySet<string>> = new Map();

/** New windows onto these open in the system's browser without a question. */
const ORIGINS_OPENED_OUTSIDE: ReadonlySet<string> = new Set(['https://github.com']);

/** Rules where pages may go, and what they may ask for: every page of the application passes through here. */
export class SecurityRestrictions {
  readonly #shell: Pick<Shell, 'app'>;
  readonly #links: ExternalLinks;
  readonly #embeddedViews: EmbeddedViews;

  constructor(shell: Pick<Shell, 'app'>, links: ExternalLinks, embeddedViews: EmbeddedViews) {
    this.#shell = shell;
    this.#links = links;
    this.#embeddedViews = embeddedViews;
  }

  init(): void {
    this.#shell.app.on('web-contents-created', (_event, page) => this.#restrict(page));
  }

  /** Keeps the page where it is; the guard decides whether the address opens outside. */
  async onWillNavigate(event: Cancellable, url: string): Promise<void> {
    if (ALLOWED_ORIGINS.has(originOf(url))) return;
    event.preventDefault();
    await this.#askGuard(url);
  }

  async #askGuard(url: string): Promise<void> {
    try {
      await this.#links.guard?.(url);
    } catch (error: unknown) {
      console.error('Error in security restriction handler:', error);
    }
  }

  #restrict(page: Page): void {
    this.#embeddedViews.guard(page);
    /** Nothing outside can show these. */
    const isOwn = (url: string): boolean => originOf(url) === originOf(page.getURL());
    const onWillNavigate = (event: Cancellable, url: string): void => {
      // A page may load itself anew.
      if (url === page.getURL()) return;
      if (isOwn(url)) event.preventDefault();
      else void this.onWillNavigate(event, url);
    };
    page.on('will-navigate', onWillNavigate);
    let startedUrl = '';
    page.on('did-start-navigation', (_event, url, _isInPlace, isMainFrame) => {
      if (isMainFrame) startedUrl = url;
    });
    // A server may lead to another of its pages. But a page's service worker can answer with any site.
    page.on('will-redirect', (event, url, _isInPlace, isMainFrame) => {
      if (isMainFrame && originOf(url) !== originOf(startedUrl)) onWillNavigate(event, url);
    });
    const isAllowed = (asking: Page | null, permission: string): boolean =>
      ALLOWED_ORIGINS.get(originOf(asking?.getURL() ?? ''))?.has(permission) ?? false;
    page.session.setPermissionRequestHandler((asking, permission, answer) => {
      answer(isAllowed(asking, permission));
    });
    page.session.setPermissionCheckHandler(isAllowed);
    page.setWindowOpenHandler(({ url }) => {
      if (isOwn(url)) return { action: 'deny' };
      if (ORIGINS_OPENED_OUTSIDE.has(originOf(url))) {
        this.#links.openTrusted(url).catch((error: unknown) => console.error(error));
      } else {
        void this.#askGuard(url);
      }
      return { action: 'deny' };
    });
  }
}

/** With the scheme and the port; `origin` itself knows only those of the web. */
function originOf(url: string): string {
  const { protocol = '', host = '' } = URL.parse(url) ?? {};
  return `${protocol}//${host}`;
}
