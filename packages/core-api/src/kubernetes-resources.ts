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

/** What the objects say that they are. */
export const kubernetesKinds = {
  pods: 'Pod',
  deployments: 'Deployment',
  services: 'Service',
  ingresses: 'Ingress',
  routes: 'Route',
  configmaps: 'ConfigMap',
  secrets: 'Secret',
  nodes: 'Node',
  persistentvolumeclaims: 'PersistentVolumeClaim',
  events: 'Event',
  cronjobs: 'CronJob',
  jobs: 'Job',
} as const satisfies Record<KubernetesResourceName, string>;

export const kubernetesResourceNames = Object.keys(kubernetesKinds).filter(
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
