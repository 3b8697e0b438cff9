import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { MenuContribution } from '@velkor-desktop/core-api/menu';
import { contextValuesFromObject } from '../context/contextValuesFromObject.ts';
import { evaluateWhen } from '../context/evaluateWhen.ts';

/** Whether an entry's clause holds, either for the application or for one of the records that its action is for. */
export function isContributionShown(
  { when }: MenuContribution,
  records: readonly object[],
  prefix: string | undefined,
  context: ContextValues,
): boolean {
  return (
    evaluateWhen(when, context) ||
    records.some(record => evaluateWhen(when, contextValuesFromObject(record, prefix)))
  );
}
