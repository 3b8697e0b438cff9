const MOST_STARTED = 16;

/** The results in the order of the items, of which the next ones are already being worked on. */
export async function* mapAhead<Item, Result>(
  items: Iterable<Item> | AsyncIterable<Item>,
  work: (item: Item) => Promise<Result>,
): AsyncGenerator<Result> {
  const started: Promise<Result>[] = [];
  for await (const item of items) {
    const result = work(item);
    // Its failure is told in its turn, unless nobody wants it any more.
    result.catch(() => {});
    started.push(result);
    if (started.length === MOST_STARTED) yield* started.splice(0, 1);
  }
  yield* started;
}
