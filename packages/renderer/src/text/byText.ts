/** Orders records by a text of theirs. */
export function byText<T>(
  getText: (record: T) => string,
  order: 'ascending' | 'descending' = 'ascending',
): (first: T, second: T) => number {
  return order === 'ascending'
    ? (first, second) => getText(first).localeCompare(getText(second))
    : (first, second) => getText(second).localeCompare(getText(first));
}
