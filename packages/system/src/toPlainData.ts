import { type Document, isCollection, visit } from 'yaml';

/** Without a bound, a few lines can stand for more than there is room for. */
const MOST_ALIASES = 1000;

/**
 * What a YAML document says that anybody may have written. Keys that are lists or maps are refused: each is written as a text, with
 * the keys in it again and again, which may never end.
 */
export function toPlainData<Content>(document: Document): Content {
  visit(document, {
    Pair(_index, { key }) {
      if (isCollection(key)) throw new Error('A list or a map is used as a key.');
    },
  });
  return document.toJS({ maxAliasCount: MOST_ALIASES });
}
