/** A word of a search text: free, or a condition such as `category:tools`. Quotation marks hold several words together. */
export interface SearchWord {
  /** Where it is in the text, as typed. */
  start: number;
  end: number;
  isNegated: boolean;
  keyword?: string;
  value: string;
}

const WORD = /(?<=^|\s)(-?)(?:([^\s:"']+):)?(?:"([^"]*)"|'([^']*)'|(\S+))(?=\s|$)/g;

export function readSearchWords(text: string): SearchWord[] {
  return Array.from(text.matchAll(WORD), ({ 0: word, 1: sign, 2: keyword, 3: a, 4: b, 5: c, index }) => ({
    start: index,
    end: index + word.length,
    isNegated: sign === '-',
    keyword,
    value: a ?? b ?? c ?? '',
  }));
}

/** What a search text asks for. Negated words count for nothing. */
export class ParsedSearchQuery {
  /** To be found anywhere; also conditions that nobody knows. */
  readonly terms: string[] = [];
  readonly #filters = new Map<string, string[]>();

  constructor(text: string, keywords: readonly string[]) {
    for (const { isNegated, keyword, value } of readSearchWords(text)) {
      if (isNegated) continue;
      const filter = keyword?.toLowerCase();
      if (filter === undefined) this.terms.push(value);
      else if (!keywords.includes(filter)) this.terms.push(`${keyword}:${value}`);
      else this.#filters.set(filter, [...this.getFilter(filter), value.toLowerCase()]);
    }
  }

  /** The values given for a keyword, in lower case. */
  getFilter(keyword: string): string[] {
    return this.#filters.get(keyword) ?? [];
  }
}
