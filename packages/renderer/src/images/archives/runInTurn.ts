/** Does something with one after the other, and fails in the end with all that went wrong. */
export async function runInTurn<Item>(
  items: readonly Item[],
  run: (item: Item) => Promise<void>,
  describe: (item: Item) => string,
): Promise<void> {
  const failures: string[] = [];
  for (const item of items) {
    try {
      await run(item);
    } catch (error: unknown) {
      const message = error instanceof Error ? error.message : String(error);
      failures.push(`Error while ${describe(item)}: ${message.trim()}`);
    }
  }
  if (failures.length > 0) throw new Error(failures.join('\n'));
}
