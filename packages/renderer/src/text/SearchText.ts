import { joinTexts } from './joinTexts.ts';
import { isOftenInIds, shortenIds } from './shortenIds.ts';

/** All that can be read in a value, at whatever depth, to be searched again and again. */
export class SearchText {
  readonly #text: string;
  readonly #textForShortTerms: string;

  constructor(value: unknown) {
    this.#text = joinTexts(value).toLowerCase();
    this.#textForShortTerms = shortenIds(this.#text);
  }

  /** @param term in lower case */
  includes(term: string): boolean {
    return (isOftenInIds(term) ? this.#textForShortTerms : this.#text).includes(term);
  }
}
