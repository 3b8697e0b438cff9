import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import { apiPath } from '../client/apiPath.ts';

const CLUSTER_WIDE: readonly KubernetesResourceName[] = ['nodes'];

/** Knows where the API has the resources that the application shows. */
export class ResourcePaths {
  readonly #groups: Readonly<Record<KubernetesResourceName, string>>;

  /** Takes the group in which clusters with the Harvik platform have routes. */
  constructor(routesGroup: string) {
    this.#groups = {
      pods: '',
      services: '',
      configmaps: '',
      secrets: '',
      nodes: '',
      persistentvolumeclaims: '',
      events: '',
      deployments: 'apps',
      ingresses: 'networking.k8s.io',
      cronjobs: 'batch',
      jobs: 'batch',
      routes: routesGroup,
    };
  }

  /** What the objects of a resource say as their `apiVersion`. */
  versionOf(resource: KubernetesResourceName): string {
    const group = this.#groups[resource];
    return group ? `${group}/v1` : 'v1';
  }

  isClusterWide(resource: KubernetesResourceName): boolean {
    return CLUSTER_WIDE.includes(resource);
  }

  /** The group of the API; empty for the core one. */
  groupOf(resource: KubernetesResourceName): string {
    return this.#groups[resource];
  }

  /** Where the objects of a resource are listed. What belongs to no namespace ignores the one that is given. */
  listOf(resource: KubernetesResourceName, namespace: string): string {
    const group = this.#groups[resource];
    const root = group ? apiPath`/apis/${group}/v1` : '/api/v1';
    return this.isClusterWide(resource)
      ? `${root}/${resource}`
      : `${root}${apiPath`/namespaces/${namespace}`}/${resource}`;
  }

  objectOf(resource: KubernetesResourceName, namespace: string, name: string): string {
    return this.listOf(resource, namespace) + apiPath`/${name}`;
  }
}
