import { joinTexts } from './joinTexts.ts';

const ID = /\b[\da-f]{8}(?:[\da-f]{56}|(?:-[\da-f]{4}){3}-[\da-f]{12})/g;

/** So many characters are hardly ever in an id by chance. */
const SURE_LENGTH = 5;

/** All that can be read in a value, at whatever depth. */
export class SearchText {
  readonly #text: string;
  /** With the beginnings of ids alone: "db" is in every second one. */
  readonly #textForShortTerms: string;

  constructor(value: unknown) {
    this.#text = joinTexts(value).toLowerCase();
    this.#textForShortTerms = this.#text.replace(ID, id => id.slice(0, SURE_LENGTH - 1));
  }

  /** @param term in lower case; the empty one is in every text, but not in none */
  includes(term: string): boolean {
    const text = term.length < SURE_LENGTH ? this.#textForShortTerms : this.#text;
    return text !== '' && text.includes(term);
  }
}
