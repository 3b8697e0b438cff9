import type { KubernetesObject } from '@kubernetes/client-node';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';

/** "Successfully applied 3 resources (1 Deployment, 2 Service)." The kinds are the cluster's words, the rest is markdown. */
export function countApplied(applied: readonly KubernetesObject[]): string {
  if (applied.length === 1) {
    return `Successfully applied 1 ${escapeMarkdown(applied[0]?.kind || 'unknown resource')}.`;
  }
  const kinds = Map.groupBy(applied, ({ kind }) => kind || 'unknown');
  const counts = [...kinds].map(([kind, { length }]) => `${length} ${escapeMarkdown(kind)}`);
  return `Successfully applied ${applied.length} resources (${counts.join(', ')}).`;
}
