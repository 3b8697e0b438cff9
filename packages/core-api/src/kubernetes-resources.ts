import type {
  CoreV1Event,
  KubernetesObject,
  V1ConfigMap,
  V1CronJob,
  V1Deployment,
  V1Ingress,
  V1Job,
  V1Node,
  V1PersistentVolumeClaim,
  V1Pod,
  V1Secret,
  V1Service,
} from '@kubernetes/client-node';

/** The resources that can be watched, with their objects. */
export interface KubernetesResources {
  pods: V1Pod;
  deployments: V1Deployment;
  services: V1Service;
  ingresses: V1Ingress;
  routes: HarvikRoute;
  configmaps: V1ConfigMap;
  secrets: V1Secret;
  nodes: V1Node;
  persistentvolumeclaims: V1PersistentVolumeClaim;
  events: CoreV1Event;
  cronjobs: V1CronJob;
  jobs: V1Job;
}

export type KubernetesResourceName = keyof KubernetesResources;

/** What the API knows a resource as. */
export interface KubernetesKind {
  /** What the objects say that they are. */
  kind: string;
  /** Of the API; empty for the core one, missing where the product names it. */
  group?: string;
  /** Belongs to no namespace. */
  isClusterWide?: boolean;
}

export const kubernetesKinds: Readonly<Record<KubernetesResourceName, KubernetesKind>> = {
  pods: { kind: 'Pod', group: '' },
  deployments: { kind: 'Deployment', group: 'apps' },
  services: { kind: 'Service', group: '' },
  ingresses: { kind: 'Ingress', group: 'networking.k8s.io' },
  routes: { kind: 'Route' },
  configmaps: { kind: 'ConfigMap', group: '' },
  secrets: { kind: 'Secret', group: '' },
  nodes: { kind: 'Node', group: '', isClusterWide: true },
  persistentvolumeclaims: { kind: 'PersistentVolumeClaim', group: '' },
  events: { kind: 'Event', group: '' },
  cronjobs: { kind: 'CronJob', group: 'batch' },
  jobs: { kind: 'Job', group: 'batch' },
};

export const kubernetesResourceNames: readonly KubernetesResourceName[] = Object.keys(kubernetesKinds).filter(
  (name): name is KubernetesResourceName => name in kubernetesKinds,
);

/** What the Harvik platform has beside ingresses. */
export interface HarvikRoute extends KubernetesObject {
  spec?: {
    host?: string;
    path?: string;
    port?: { targetPort: number | string };
    to: { kind: string; name: string; weight?: number };
    tls?: { termination: string; [field: string]: unknown };
    wildcardPolicy?: string;
  };
  status?: { [field: string]: unknown };
}
