/** A pick that the user ends where nothing matches is rejected with "no item". It means no more than one that is dismissed. */
export async function unlessNoItem<Item>(pick: PromiseLike<Item>): Promise<Item | undefined> {
  try {
    return await pick;
  } catch (error: unknown) {
    if (error instanceof Error && error.message === 'no item') return undefined;
    throw error;
  }
}
