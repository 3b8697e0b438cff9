import { type KubernetesResourceName, kubernetesKinds } from '@velkor-desktop/core-api/kubernetes-resources';
import { apiPath } from '../client/apiPath.ts';

/** Knows where the API has the resources that the application shows. */
export class ResourcePaths {
  /** Takes the group in which clusters with the Harvik platform have routes. */
  constructor(private readonly routesGroup: string) {}

  /** What the objects of a resource say as their `apiVersion`. */
  versionOf(resource: KubernetesResourceName): string {
    const group = this.groupOf(resource);
    return group ? `${group}/v1` : 'v1';
  }

  isClusterWide(resource: KubernetesResourceName): boolean {
    return kubernetesKinds[resource].isClusterWide ?? false;
  }

  /** The group of the API; empty for the core one. */
  groupOf(resource: KubernetesResourceName): string {
    return kubernetesKinds[resource].group ?? this.routesGroup;
  }

  /** Where the objects of a resource are listed. What belongs to no namespace ignores the one that is given. */
  listOf(resource: KubernetesResourceName, namespace: string): string {
    const group = this.groupOf(resource);
    const root = group ? apiPath`/apis/${group}/v1` : '/api/v1';
    return this.isClusterWide(resource)
      ? `${root}/${resource}`
      : `${root}${apiPath`/namespaces/${namespace}`}/${resource}`;
  }

  objectOf(resource: KubernetesResourceName, namespace: string, name: string): string {
    return this.listOf(resource, namespace) + apiPath`/${name}`;
  }
}
