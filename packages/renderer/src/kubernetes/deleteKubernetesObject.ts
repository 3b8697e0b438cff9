import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { KubernetesRow } from './KubernetesRow.ts';
import { runKubernetesAction } from './kubernetesActions.ts';

type Deletion = (name: string, scope: KubernetesScope) => Promise<void>;

const DELETIONS = new Map<string, Deletion>([
  ['Pod', (...args) => window.kubernetesDeletePod(...args)],
  ['Deployment', (...args) => window.kubernetesDeleteDeployment(...args)],
  ['ConfigMap', (...args) => window.kubernetesDeleteConfigMap(...args)],
  ['Secret', (...args) => window.kubernetesDeleteSecret(...args)],
  ['CronJob', (...args) => window.kubernetesDeleteCronJob(...args)],
  ['Job', (...args) => window.kubernetesDeleteJob(...args)],
  ['PersistentVolumeClaim', (...args) => window.kubernetesDeletePersistentVolumeClaim(...args)],
  ['Ingress', (...args) => window.kubernetesDeleteIngress(...args)],
  ['Route', (...args) => window.kubernetesDeleteRoute(...args)],
  ['Service', (...args) => window.kubernetesDeleteService(...args)],
]);

/** Answers with the failure, if there was one. */
export function deleteKubernetesObject(row: KubernetesRow): Promise<Error | undefined> {
  return runKubernetesAction(row, 'DELETING', async () => {
    const remove = DELETIONS.get(row.kind);
    if (!remove) throw new Error(`Nothing here deletes a ${row.kind}`);
    await remove(row.name, row.scope);
  });
}
