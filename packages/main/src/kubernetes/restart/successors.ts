import type { V1Job, V1ObjectMeta, V1Pod } from '@kubernetes/client-node';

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
export function toNewPod({ metadata, spec, status, ...pod }: V1Pod): V1Pod {
  const isNodeChosen = metadata?.managedFields?.some(
    ({ fieldsV1 }) => Object(fieldsV1)['f:spec']?.['f:nodeName'],
  );
  return {
    ...pod,
    metadata: withoutServerFields(metadata),
    spec: spec && {
      ...spec,
      ephemeralContainers: undefined,
      nodeName: isNodeChosen ? spec.nodeName : undefined,
    },
  };
}

/** A job that chose its pods itself goes on doing so; for others the cluster gives new marks. */
export function toNewJob({ metadata, spec, status, ...job }: V1Job): V1Job {
  const { ownerReferences, ...own } = withoutServerFields(metadata);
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

function withoutServerFields(metadata: V1ObjectMeta = {}): V1ObjectMeta {
  const { resourceVersion, uid, selfLink, creationTimestamp, managedFields, ...own } = metadata;
  return own;
}

function withoutJobLabels(labels: Record<string, string> = {}): Record<string, string> {
  return Object.fromEntries(Object.entries(labels).filter(([name]) => !JOB_LABELS.includes(name)));
}
