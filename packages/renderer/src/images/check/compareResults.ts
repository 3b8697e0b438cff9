import type { CheckResult } from './ImageAnalysis.svelte.ts';

const SEVERITIES = ['critical', 'high', 'medium', 'low', undefined];

/** The worst first; those of one checker together, in whatever order the checkers answer. */
export function compareResults(first: CheckResult, second: CheckResult): number {
  return (
    Number(first.check.status === 'success') - Number(second.check.status === 'success') ||
    SEVERITIES.indexOf(first.check.severity) - SEVERITIES.indexOf(second.check.severity) ||
    Number(first.provider.id > second.provider.id) - Number(first.provider.id < second.provider.id)
  );
}
