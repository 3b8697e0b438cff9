import { unwrap } from '@velkor-desktop/core-api/bridge/envelope';
import type { NavigationHistoryEntry } from '@velkor-desktop/core-api/navigation-route';
import type { PageLocation, Router } from '../Router.ts';

export interface HistoryEntry {
  url: string;
  /** The state of an extension's own page, which the extension shows. */
  extensionEntry?: NavigationHistoryEntry;
}

/** Extensions enter the states of their pages themselves. */
const EXTENSION_PAGES = /^\/(?:webviews|contribs)\//;

/** The pages that the user visited, and where among them the page is. */
export class NavigationHistory {
  /** The oldest first. */
  stack = $state.raw<readonly HistoryEntry[]>([]);
  /** Of the current entry; -1 while there is none. */
  index = $state(-1);

  /** The current entry is where the router is. */
  #isAtRoute = false;
  #isMoving = false;
  /** Extensions that were sent back to one of their states, and will tell of it as if it were new. */
  readonly #pendingExtensionEchoes = new Set<string>();
  readonly #stopListening: () => void;

  constructor(
    private readonly router: Pick<Router, 'subscribe' | 'goto'>,
    events: Window['events'],
  ) {
    const stopFollowing = router.subscribe(location => this.#follow(location));
    const subscriptions = [
      events.receive('navigation-go-back', () => this.navigateBack()),
      events.receive('navigation-go-forward', () => this.navigateForward()),
      events.receive('navigation-history-push', entry => this.#followExtension(entry)),
    ];
    this.#stopListening = () => {
      stopFollowing();
      for (const subscription of subscriptions) subscription.dispose();
    };
  }

  get canGoBack(): boolean {
    return this.index > 0;
  }

  get canGoForward(): boolean {
    return this.index < this.stack.length - 1;
  }

  navigateBack(): void {
    if (this.goToHistoryIndex(this.index - 1)) track('navigation.back');
  }

  navigateForward(): void {
    if (this.goToHistoryIndex(this.index + 1)) track('navigation.forward');
  }

  /** Answers whether there is another entry to go to. */
  goToHistoryIndex(target: number): boolean {
    const entry = this.stack[target];
    if (!entry || target === this.index) return false;
    this.index = target;
    if (entry.extensionEntry) {
      this.#isAtRoute = false;
      const { extensionId, id } = entry.extensionEntry;
      this.#pendingExtensionEchoes.add(extensionId);
      window
        .navigateToExtensionHistoryEntry(extensionId, id)
        .then(unwrap)
        .catch((error: unknown) => console.error(`Unable to bring ${extensionId} back to ${id}`, error));
    } else {
      this.#isMoving = true;
      this.router.goto(entry.url);
    }
    return true;
  }

  dispose(): void {
    this.#stopListening();
  }

  #follow({ url, isReplacement }: PageLocation): void {
    const wasAtRoute = this.#isAtRoute;
    this.#isAtRoute = url.startsWith('/') && !url.includes('.html') && !EXTENSION_PAGES.test(url);
    if (this.#isMoving) this.#isMoving = false;
    else if (this.#isAtRoute && isReplacement && wasAtRoute) this.#replace(url);
    else if (this.#isAtRoute) this.#push({ url });
  }

  #followExtension(extensionEntry: NavigationHistoryEntry): void {
    const { extensionId, id } = extensionEntry;
    if (this.#pendingExtensionEchoes.delete(extensionId)) return;
    this.#isAtRoute = false;
    this.#push({ url: `/__extension__/${extensionId}/${id}`, extensionEntry });
  }

  /** What lay ahead is gone. */
  #push(entry: HistoryEntry): void {
    const past = this.stack.slice(0, this.index + 1);
    this.stack = past.at(-1)?.url === entry.url ? past : [...past, entry];
    this.index = this.stack.length - 1;
  }

  /** A page that leads on to the one beside it, as that of a deleted object does, leaves no step of its own. */
  #replace(url: string): void {
    const isSame = (index: number): boolean => this.stack[index]?.url === url;
    const past = this.stack.slice(0, isSame(this.index - 1) ? this.index - 1 : this.index);
    const ahead = this.stack.slice(this.index + (isSame(this.index + 1) ? 2 : 1));
    this.stack = [...past, { url }, ...ahead];
    this.index = past.length;
  }
}

function track(event: string): void {
  window.telemetryTrack(event).catch((error: unknown) => console.error(`Failed to send ${event}`, error));
}
