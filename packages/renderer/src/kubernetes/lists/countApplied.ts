import type { KubernetesObject } from '@kubernetes/client-node';

/** "Successfully applied 3 resources (1 Deployment, 2 Service)." */
export function countApplied(applied: readonly KubernetesObject[]): string {
  if (applied.length === 1) return `Successfully applied 1 ${applied[0]?.kind || 'unknown resource'}.`;
  const kinds = Map.groupBy(applied, ({ kind }) => kind || 'unknown');
  const counts = [...kinds].map(([kind, { length }]) => `${length} ${kind}`);
  return `Successfully applied ${applied.length} resources (${counts.join(', ')}).`;
}
