import { unwrap } from '@velkor-desktop/core-api/bridge/envelope';
import type { NavigationHistoryEntry } from '@velkor-desktop/core-api/navigation-route';
import type { PageLocation, Router } from '../../navigation/Router.ts';
import { trackUsage } from '../../telemetry/trackUsage.ts';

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
  #isAtRoute = $state(false);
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

  /** Where back leads: from an extension's page without states of its own, to the page before it. */
  get backIndex(): number {
    const current = this.stack[this.index];
    return current && !this.#isAtRoute && !current.extensionEntry ? this.index : this.index - 1;
  }

  get canGoBack(): boolean {
    return this.backIndex >= 0;
  }

  get canGoForward(): boolean {
    return this.index < this.stack.length - 1;
  }

  /** What lies behind, the nearest first, each with its place in the stack. */
  backHistoryEntries(): [index: number, entry: HistoryEntry][] {
    return [...this.stack.entries()].slice(0, this.backIndex + 1).reverse();
  }

  forwardHistoryEntries(): [index: number, entry: HistoryEntry][] {
    return [...this.stack.entries()].slice(this.index + 1);
  }

  navigateBack(): void {
    if (this.goToHistoryIndex(this.backIndex)) trackUsage('navigation.back');
  }

  navigateForward(): void {
    if (this.goToHistoryIndex(this.index + 1)) trackUsage('navigation.forward');
  }

  /** Answers whether there is another entry to go to. */
  goToHistoryIndex(target: number): boolean {
    const entry = this.stack[target];
    if (!entry || (target === this.index && target !== this.backIndex)) return false;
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

  /**
   * The page has led on. If it has left all tabs of a thing, such as one that was deleted, none of them can be gone back to.
   */
  #replace(url: string): void {
    const tabs = /^(?:\/[^/]+){2,}\//.exec(this.stack[this.index]?.url ?? '')?.[0];
    const canBeShown = (entry: HistoryEntry): boolean =>
      !tabs || url.startsWith(tabs) || !entry.url.startsWith(tabs);
    const past = this.stack.slice(0, this.index).filter(canBeShown);
    const ahead = this.stack.slice(this.index + 1).filter(canBeShown);
    // To go from a page to itself is no step.
    if (past.at(-1)?.url === url) past.pop();
    if (ahead[0]?.url === url) ahead.shift();
    this.stack = [...past, { url }, ...ahead];
    this.index = past.length;
  }
}
