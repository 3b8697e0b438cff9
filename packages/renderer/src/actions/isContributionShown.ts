import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { MenuContribution } from '@velkor-desktop/core-api/menu';
import { deserialize } from '@velkor-desktop/core-api/when-clause';
import { contextValuesFromObject } from '../context/contextValuesFromObject.ts';

/** Whether an entry's clause holds, either for the application or for one of the records that its action is for. */
export function isContributionShown(
  { when }: MenuContribution,
  records: readonly object[],
  prefix: string | undefined,
  context: ContextValues,
): boolean {
  if (!when) return true;
  const clause = deserialize(when);
  if (!clause) return false;
  return (
    clause.evaluate(context) ||
    records.some(record => clause.evaluate(contextValuesFromObject(record, prefix)))
  );
}
