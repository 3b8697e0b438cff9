import { messageOf } from '@velkor-desktop/core-api/messageOf';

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
      failures.push(`Error while ${describe(item)}: ${messageOf(error).trim()}`);
    }
  }
  if (failures.length > 0) throw new Error(failures.join('\n'));
}
