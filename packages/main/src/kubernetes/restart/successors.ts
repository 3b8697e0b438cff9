import type { V1Job, V1Pod } from '@kubernetes/client-node';
import { withoutServerFields } from '../resources/Manifest.ts';

/** The cluster sets these labels itself, for the job that it has deleted. */
const JOB_LABELS = [
  'controller-uid',
  'batch.kubernetes.io/controller-uid',
  'batch.kubernetes.io/job-name',
  'job-name',
];

/**
 * What has to be created for the same pod to run again. Ephemeral containers can join only a pod that is there. Its node can be one
 * that works no longer, unless that is what somebody wants.
 */
export function toNewPod(former: V1Pod): V1Pod {
  const { spec, status, ...pod } = withoutServerFields(former);
  const isNodeChosen = former.metadata?.managedFields?.some(
    ({ fieldsV1 }) => Object(fieldsV1)['f:spec']?.['f:nodeName'],
  );
  return {
    ...pod,
    spec: spec && {
      ...spec,
      ephemeralContainers: undefined,
      nodeName: isNodeChosen ? spec.nodeName : undefined,
    },
  };
}

/** A job that chose its pods itself goes on doing so; for others the cluster gives new marks. */
export function toNewJob(former: V1Job): V1Job {
  const { metadata, spec, status, ...job } = withoutServerFields(former);
  const { ownerReferences, ...own } = metadata ?? {};
  if (!spec || spec.manualSelector) return { ...job, metadata: own, spec };
  const { selector, template, ...rest } = spec;
  return {
    ...job,
    metadata: { ...own, labels: withoutJobLabels(own.labels) },
    spec: {
      ...rest,
      template: {
        ...template,
        metadata: { ...template.metadata, labels: withoutJobLabels(template.metadata?.labels) },
      },
    },
  };
}

function withoutJobLabels(labels: Record<string, string> = {}): Record<string, string> {
  return Object.fromEntries(Object.entries(labels).filter(([name]) => !JOB_LABELS.includes(name)));
}
