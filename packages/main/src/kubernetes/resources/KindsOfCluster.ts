import type { V1APIResource, V1APIResourceList } from '@kubernetes/client-node';
import { apiPath } from '../client/apiPath.ts';
import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';

/** Knows where a cluster keeps the objects of a kind: it is asked once for each version of an API. */
export class KindsOfCluster {
  readonly #resources = new Map<string, Promise<V1APIResource[]>>();

  constructor(private readonly client: ClusterClient) {}

  /** Where the objects like this one are, and in which namespace; none for what belongs to the whole cluster. */
  async locate(
    { apiVersion, kind, metadata }: { apiVersion: string; kind: string; metadata: { namespace?: string } },
    defaultNamespace: string,
  ): Promise<{ collection: string; namespace?: string }> {
    const [first = '', second] = apiVersion.split('/');
    const path = second ? apiPath`/apis/${first}/${second}` : apiPath`/api/${first}`;
    // What an object before has defined wasn't there when the cluster was asked.
    const resource = (await this.#ask(path, kind)) ?? (await this.#ask(path, kind, { anew: true }));
    if (!resource) throw new ClusterError(`The cluster knows no kind "${kind}" in "${apiVersion}".`);
    if (!resource.namespaced) return { collection: `${path}/${resource.name}` };
    const namespace = metadata.namespace || defaultNamespace;
    return { collection: `${path}${apiPath`/namespaces/${namespace}`}/${resource.name}`, namespace };
  }

  async #ask(path: string, kind: string, { anew = false } = {}): Promise<V1APIResource | undefined> {
    const known = anew ? undefined : this.#resources.get(path);
    const asked = known ?? this.#load(path);
    this.#resources.set(path, asked);
    return (await asked).find(resource => resource.kind === kind && !resource.name.includes('/'));
  }

  async #load(path: string): Promise<V1APIResource[]> {
    try {
      return (await this.client.request<V1APIResourceList>(path)).resources;
    } catch (error: unknown) {
      if (error instanceof ClusterError && error.status === 404) return [];
      throw error;
    }
  }
}
