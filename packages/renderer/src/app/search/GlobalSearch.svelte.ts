/*
 * Holds the state of the command palette and turns the query into a list of items. `handleKey` and
 * the other methods change the tab, the query and the selection; `items` follows from the tab, the
 * query and the stores, and `choose` opens one of them. The selection remembers a key beside the
 * position, taken from `items` when it is set. Therefore the tab and the query have to be changed
 * first, the selection after them.
 */
import type { SearchOptionConfig } from '@velkor-desktop/core-api/command-info';
import type { DocumentationInfo } from '@velkor-desktop/core-api/documentation-info';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { fromStore } from 'svelte/store';
import { evaluateWhen } from '../../context/evaluateWhen.ts';
import { showFailure } from '../../dialogs/showFailure.ts';
import { hasCommandKey } from '../../inputs/hasCommandKey.ts';
import { stepInList } from '../../inputs/stepInList.ts';
import { context } from '../../stores/context.ts';
import { trackUsage } from '../../telemetry/trackUsage.ts';
import { navigationRegistry } from '../navigationBar/navigationRegistry.ts';
import { commandsInfos } from './commandsInfos.ts';
import { navigationSearchEntries } from './navigationSearchEntries.ts';
import type { SearchItem } from './SearchItem.ts';
import {
  commandItem,
  destinationItem,
  documentationItem,
  listDestinations,
  routeItem,
} from './searchItems.ts';

/**
 * These numbers are also positions in `options`: Tab steps through that list, and `choose` takes
 * the tab's text from it. Their order has to agree with what `getCommandPaletteSearchOptions`
 * returns.
 */
const ALL = 0;
const COMMANDS = 1;
const DOCUMENTATION = 2;
const GO_TO = 3;

/** With Control or Command, and for some Shift. */
const SHORTCUTS = new Map([
  ['shift+p', ALL],
  ['k', DOCUMENTATION],
  ['f', GO_TO],
]);

/** Finds what the user can go to, run or read, and does it. */
export class GlobalSearch {
  isShown = $state(false);
  query = $state('');
  tab = $state(ALL);
  /** The tabs. */
  options = $state.raw<readonly SearchOptionConfig[]>([]);
  readonly items = $derived.by(() => this.#find());

  #selection = $state.raw<{ position: number; key?: string }>({ position: 0 });
  readonly #selected = $derived.by(() => {
    // With item `a` selected at position 2, a new item above it makes this 3, and -1 once `a` has
    // gone. The position is tried first, so of two items with one key the chosen one stays.
    // Without a key, as when the list was empty, the position alone counts.
    const { position, key } = this.#selection;
    const isThere = this.items[position]?.key === key;
    return isThere || key === undefined ? position : this.items.findIndex(item => item.key === key);
  });
  /** Undefined until it has come. */
  #documentation = $state.raw<readonly DocumentationInfo[]>();
  #isLoaded = false;
  readonly #commands = fromStore(commandsInfos);
  readonly #context = fromStore(context);
  readonly #navigation = fromStore(navigationRegistry);
  readonly #routes = fromStore(navigationSearchEntries);

  get isCommandSearch(): boolean {
    return this.tab === COMMANDS;
  }

  get isDocumentationSearch(): boolean {
    return this.tab === DOCUMENTATION;
  }

  /** Whether more may still be found. */
  get isLoading(): boolean {
    return !this.#documentation && (this.tab === ALL || this.isDocumentationSearch);
  }

  /** The position of the selected item, wherever others that come and go have moved it. Once that has gone, nothing is selected. */
  get selected(): number {
    return this.#selected;
  }

  set selected(position: number) {
    this.#selection = { position, key: this.items[position]?.key };
  }

  /** The selection keeps its position. */
  showTab(tab: number): void {
    // Read before the tab changes: afterwards the key would be looked up in the other tab's list.
    const { selected } = this;
    this.tab = tab;
    this.selected = selected;
  }

  /** As it was left, unless the selected item has gone. */
  show(): void {
    this.isShown = true;
    this.selected = Math.max(this.selected, 0);
    if (this.#isLoaded) return;
    this.#isLoaded = true;
    // The list of documents may come from far away: the tabs don't wait for it.
    window.getCommandPaletteSearchOptions().then(
      options => {
        this.options = options;
      },
      (error: unknown) => console.error('Unable to load the tabs of the command palette', error),
    );
    window.getDocumentationItems().then(
      items => {
        this.#documentation = items;
      },
      (error: unknown) => {
        // An empty list rather than none, as `isLoading` would otherwise stay true.
        this.#documentation = [];
        console.error('Unable to load the list of documents', error);
      },
    );
  }

  close(): void {
    this.isShown = false;
  }

  search(query: string): void {
    this.query = query;
    this.selected = 0;
  }

  /** Answers whether the key is one of the palette's. */
  handleKey(event: KeyboardEvent): boolean {
    const { key, shiftKey } = event;
    if (key === 'F1' || (this.isShown && key === '>')) return this.#start(COMMANDS);
    if (!this.isShown) return false;
    if (hasCommandKey(event)) {
      // With Shift the key arrives as `P`; in lower case it gives `shift+p` and the tab 0. As 0 is
      // falsy, the next line has to compare with undefined.
      const tab = SHORTCUTS.get(`${shiftKey ? 'shift+' : ''}${key.toLowerCase()}`);
      return tab !== undefined && this.#start(tab);
    }
    // With nothing found, the arrows, Tab and Enter are left to others.
    if (this.items.length === 0) return false;
    switch (key) {
      case 'ArrowDown':
      case 'ArrowUp':
        this.selected = stepInList(this.selected, key === 'ArrowDown' ? 1 : -1, this.items.length);
        return true;
      case 'Tab':
        this.showTab(stepInList(this.tab, shiftKey ? -1 : 1, this.options.length));
        return true;
      case 'Enter':
        void this.choose(this.selected);
        return true;
      default:
        return false;
    }
  }

  async choose(index: number): Promise<void> {
    const item = this.items[index];
    if (!item) return;
    // Taken now, since the tab may have changed by the time the item is open.
    const selectedTab = this.options[this.tab]?.text;
    this.selected = index;
    this.close();
    try {
      await item.open();
    } catch (error: unknown) {
      console.error(item.failure, error);
      void showFailure(item.text, messageOf(error));
    }
    // Apart from the opening: what goes wrong here is only logged, and an item that failed to open
    // is still reported.
    try {
      trackUsage('globalSearch.itemClicked', { selectedTab, ...(await item.describe()) });
    } catch (error: unknown) {
      console.error(`Unable to tell telemetry of ${item.text}`, error);
    }
  }

  /**
   * The tab is set before `search`, which takes the key of the first item from the new list.
   */
  #start(tab: number): true {
    this.tab = tab;
    this.search('');
    this.show();
    trackUsage('globalSearch.opened');
    return true;
  }

  #find(): SearchItem[] {
    const goTo = (): SearchItem[] => [
      ...this.#navigation.current.flatMap(listDestinations).map(destinationItem),
      ...this.#routes.current.map(routeItem),
    ];
    const commands = (): SearchItem[] =>
      this.#commands.current
        .filter(({ enablement }) => evaluateWhen(enablement, this.#context.current))
        .map(commandItem);
    const documentation = (): SearchItem[] => (this.#documentation ?? []).map(documentationItem);

    // Functions, so that only the lists of the current tab are built. A tab without a row here,
    // such as the one for everything, searches all three in this order.
    const sources = new Map([
      [COMMANDS, [commands]],
      [DOCUMENTATION, [documentation]],
      [GO_TO, [goTo]],
    ]).get(this.tab) ?? [goTo, commands, documentation];
    const query = this.query.toLowerCase();
    const found = sources
      .flatMap(list => list())
      .filter(({ searchedTexts }) => searchedTexts.some(text => text.toLowerCase().includes(query)));
    if (!query) return found;
    // Who types a whole name means that one: "Container: db" and "Container: db on Docker", not "Container: old-db".
    const isNamed = ({ text }: SearchItem): boolean =>
      `: ${text.toLowerCase()} on `.includes(`: ${query} on `);
    // For `db`, the text `: db on ` is found in `: container: db on docker on ` but not in `:
    // container: old-db on `. Both halves keep their order.
    return [...found.filter(isNamed), ...found.filter(item => !isNamed(item))];
  }
}
