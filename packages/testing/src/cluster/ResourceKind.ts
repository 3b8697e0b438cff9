/**
 * Describes the kinds of objects that a cluster serves, as plain data: the group and version that
 * make up an apiVersion, the names a kind is asked for by, and the subresources it has. A cluster
 * starts with the usual kinds and those it is given beside them, and kinds read from a definition
 * take the same shape. Other code compares kinds by identity, so an entry has to be passed on as
 * it is and not copied.
 */
export interface ResourceKind {
  /** Empty for the first kinds, which have none. */
  group: string;
  version: string;
  kind: string;
  plural: string;
  shortNames?: string[];
  /** Belongs to the whole cluster. */
  isClusterWide?: boolean;
  /** Came with a custom resource definition. */
  isCustom?: boolean;
  /**
   * A path with a subresource that isn't named here gets a 404. Having `status` also means that a
   * plain write keeps the previous status.
   */
  subresources?: string[];
}

const core = { group: '', version: 'v1' };
const apps = { group: 'apps', version: 'v1' };
const batch = { group: 'batch', version: 'v1' };

/**
 * Creating an object in a namespace looks the namespace up under this kind.
 */
export const NAMESPACES: ResourceKind = {
  ...core,
  kind: 'Namespace',
  plural: 'namespaces',
  shortNames: ['ns'],
  isClusterWide: true,
  subresources: ['status', 'finalize'],
};

/** Each object brings a kind. */
export const DEFINITIONS: ResourceKind = {
  group: 'apiextensions.k8s.io',
  version: 'v1',
  kind: 'CustomResourceDefinition',
  plural: 'customresourcedefinitions',
  shortNames: ['crd'],
  isClusterWide: true,
  subresources: ['status'],
};

/**
 * Holds DEFINITIONS itself and no copy, because a new definition is recognised by comparing its
 * kind with `===`.
 */
export const RESOURCE_KINDS: readonly ResourceKind[] = [
  DEFINITIONS,
  { ...core, kind: 'ConfigMap', plural: 'configmaps', shortNames: ['cm'] },
  { ...core, kind: 'Event', plural: 'events', shortNames: ['ev'] },
  NAMESPACES,
  {
    ...core,
    kind: 'Node',
    plural: 'nodes',
    shortNames: ['no'],
    isClusterWide: true,
    subresources: ['status'],
  },
  {
    ...core,
    kind: 'PersistentVolumeClaim',
    plural: 'persistentvolumeclaims',
    shortNames: ['pvc'],
    subresources: ['status'],
  },
  {
    ...core,
    kind: 'Pod',
    plural: 'pods',
    shortNames: ['po'],
    subresources: ['status', 'log', 'exec', 'portforward'],
  },
  { ...core, kind: 'Secret', plural: 'secrets' },
  { ...core, kind: 'Service', plural: 'services', shortNames: ['svc'], subresources: ['status'] },
  { ...core, kind: 'ServiceAccount', plural: 'serviceaccounts', shortNames: ['sa'] },
  { ...apps, kind: 'DaemonSet', plural: 'daemonsets', shortNames: ['ds'], subresources: ['status'] },
  { ...apps, kind: 'Deployment', plural: 'deployments', shortNames: ['deploy'], subresources: ['status'] },
  { ...apps, kind: 'ReplicaSet', plural: 'replicasets', shortNames: ['rs'], subresources: ['status'] },
  { ...apps, kind: 'StatefulSet', plural: 'statefulsets', shortNames: ['sts'], subresources: ['status'] },
  { ...batch, kind: 'CronJob', plural: 'cronjobs', shortNames: ['cj'], subresources: ['status'] },
  { ...batch, kind: 'Job', plural: 'jobs', subresources: ['status'] },
  {
    group: 'networking.k8s.io',
    version: 'v1',
    kind: 'Ingress',
    plural: 'ingresses',
    shortNames: ['ing'],
    subresources: ['status'],
  },
];

/** What a cluster of the Harvik platform has beside the usual kinds. */
export const HARVIK_KINDS: readonly ResourceKind[] = [
  { group: 'route.harvik.example', version: 'v1', kind: 'Route', plural: 'routes', isCustom: true },
  {
    group: 'project.harvik.example',
    version: 'v1',
    kind: 'Project',
    plural: 'projects',
    isClusterWide: true,
    isCustom: true,
  },
];

/**
 * The empty group leaves no slash: `v1` for a Pod, `apps/v1` for a Deployment.
 */
export const apiVersionOf = ({ group, version }: ResourceKind): string =>
  group ? `${group}/${version}` : version;
