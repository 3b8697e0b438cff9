/*
 * Deletes the object of a row through the `remove` of its kind's page, run as an action marked
 * `DELETING`.
 */
import type { KubernetesRow } from './KubernetesRow.ts';
import { runKubernetesAction } from './kubernetesActions.ts';
import { kubernetesKindPages } from './kubernetesKindPages.ts';

/** Answers with the failure, if there was one. */
export function deleteKubernetesObject(row: KubernetesRow): Promise<Error | undefined> {
  return runKubernetesAction(row, 'DELETING', async () => {
    const remove = kubernetesKindPages.get(row.kind)?.remove;
    // Thrown inside the action, so it takes the same way as a failed deletion.
    if (!remove) throw new Error(`Nothing here deletes a ${row.kind}`);
    await remove(row.name, row.scope, row.uid);
  });
}
