/** What an `AutocompleteField` proposes. */
export interface ResultItem {
  value: string;
  /** Its group's title, if the item is in one. */
  group?: string;
}

export interface ArrangedResult {
  value: string;
  /** The title that stands before the item: it is the first of its group. */
  header?: string;
}

/**
 * The items group after group, in the order in which the groups first appear. Without a `compare` those that begin with
 * the typed text lead their group.
 */
export function arrangeResults(
  items: readonly ResultItem[],
  typedText: string,
  compare: (a: string, b: string) => number = compareTyped(typedText),
): ArrangedResult[] {
  const groups = Map.groupBy(items, ({ group = '' }) => group);
  return [...groups].flatMap(([group, members]) =>
    members
      .map(({ value }) => value)
      .sort(compare)
      .map((value, index) => (group && index === 0 ? { value, header: group } : { value })),
  );
}

function compareTyped(typedText: string): (a: string, b: string) => number {
  const { compare } = new Intl.Collator();
  return (a, b) => Number(b.startsWith(typedText)) - Number(a.startsWith(typedText)) || compare(a, b);
}
