import type { IconType } from '@velkor-desktop/ui';

/** What is recorded of an item that was chosen. */
export interface ChoiceRecord {
  itemType: string;
  pageLink?: string;
  commandHash?: string;
}

/** A place, command or text that the command palette finds. */
export interface SearchItem {
  /** By which it is known when the items are found anew. */
  key: string;
  text: string;
  /** It is found by what is in one of these. */
  searchedTexts: readonly string[];
  icon: IconType;
  /** It opens in the browser. */
  isExternal?: boolean;
  open(): unknown;
  /** What is said when that fails. */
  failure: string;
  describe(): ChoiceRecord | Promise<ChoiceRecord>;
}
