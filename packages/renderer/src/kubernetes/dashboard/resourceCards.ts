/*
 * Describes the cards of the dashboard as plain data: the label, the kind, and the resources whose
 * counts belong together.
 */
import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';

interface ResourceCard {
  type: string;
  kind: string;
  /** What the card counts together. */
  resources: readonly KubernetesResourceName[];
  /** Some of them can be there and do nothing. */
  hasActive?: boolean;
}

/**
 * A card for two resources carries the kind of the first one, so "Ingresses & Routes" has
 * `Ingress`. The labels also serve the dashboard's test to find cards, so renaming one affects it.
 */
export const resourceCards: readonly ResourceCard[] = [
  { type: 'Nodes', kind: 'Node', resources: ['nodes'], hasActive: true },
  { type: 'Deployments', kind: 'Deployment', resources: ['deployments'], hasActive: true },
  { type: 'Pods', kind: 'Pod', resources: ['pods'] },
  { type: 'Services', kind: 'Service', resources: ['services'] },
  { type: 'Ingresses & Routes', kind: 'Ingress', resources: ['ingresses', 'routes'] },
  { type: 'Persistent Volume Claims', kind: 'PersistentVolumeClaim', resources: ['persistentvolumeclaims'] },
  { type: 'ConfigMaps & Secrets', kind: 'ConfigMap', resources: ['configmaps', 'secrets'] },
  { type: 'Jobs', kind: 'Job', resources: ['jobs'] },
  { type: 'CronJobs', kind: 'CronJob', resources: ['cronjobs'] },
];
