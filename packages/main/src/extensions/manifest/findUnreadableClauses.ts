/*
 * Walks what a manifest contributes to any depth, arrays included, and collects the non-empty
 * texts under the clause keys for which the parser answers nothing; empty texts pass.
 */
import { deserialize } from '@velkor-desktop/core-api/when-clause';

const CLAUSES = ['when', 'enablement', 'disabled'];

/** The when-clauses in what a manifest contributes that are none. */
export function findUnreadableClauses(contributions: object): string[] {
  return Object.entries(contributions).flatMap(([name, value]: [string, unknown]) => {
    if (typeof value === 'object' && value !== null) return findUnreadableClauses(value);
    const isClause = CLAUSES.includes(name) && typeof value === 'string' && value !== '';
    return isClause && !deserialize(value, '') ? [value] : [];
  });
}
