// One for all: comparing texts without it is many times slower.
const { compare } = new Intl.Collator();

/** Orders records by a text of theirs. */
export function byText<T>(
  getText: (record: T) => string,
  order: 'ascending' | 'descending' = 'ascending',
): (first: T, second: T) => number {
  return order === 'ascending'
    ? (first, second) => compare(getText(first), getText(second))
    : (first, second) => compare(getText(second), getText(first));
}
