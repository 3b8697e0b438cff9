import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import { deserialize } from '@velkor-desktop/core-api/when-clause';

/** Whether what carries the when-clause is to be shown: always without a clause, never with one that can't be read. */
export function evaluateWhen(clause?: string, context?: ContextValues): boolean {
  if (!clause) return true;
  return context ? (deserialize(clause)?.evaluate(context) ?? false) : false;
}
