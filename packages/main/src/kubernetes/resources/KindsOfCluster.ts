import { setTimeout as sleep } from 'node:timers/promises';
import type { V1APIResource, V1APIResourceList } from '@kubernetes/client-node';
import { z } from 'zod';
import { apiPath } from '../client/apiPath.ts';
import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';

const definition = z.object({
  kind: z.literal('CustomResourceDefinition'),
  spec: z.object({ group: z.string(), names: z.object({ kind: z.string() }) }),
});

/** Between the questions for a kind that was just defined: clusters with several servers take seconds to serve it. */
const PAUSES = [200, 400, 800, 1600, 3200, 6400];

/** API discovery: knows where a cluster keeps the objects of a kind, and asks it once for each version of an API. */
export class KindsOfCluster {
  readonly #resources = new Map<string, Promise<V1APIResource[]>>();
  readonly #defined = new Set<string>();

  constructor(private readonly client: ClusterClient) {}

  /** The cluster has got an object, which may define a kind. */
  learn(object: unknown): void {
    const { data } = definition.safeParse(object);
    if (data) this.#defined.add(`${data.spec.group}/${data.spec.names.kind}`);
  }

  /** Where the objects like this one are, and in which namespace; none for what belongs to the whole cluster. */
  async locate(
    { apiVersion, kind, metadata }: { apiVersion: string; kind: string; metadata: { namespace?: unknown } },
    defaultNamespace: string,
  ): Promise<{ collection: string; namespace?: string }> {
    const [first = '', second] = apiVersion.split('/');
    const path = second ? apiPath`/apis/${first}/${second}` : apiPath`/api/${first}`;
    let resource = await this.#ask(path, kind);
    for (const pause of this.#defined.has(`${first}/${kind}`) ? PAUSES : []) {
      if (resource) break;
      await sleep(pause);
      resource = await this.#ask(path, kind, { anew: true });
    }
    if (!resource) throw new ClusterError(`The cluster knows no kind "${kind}" in "${apiVersion}".`);
    if (!resource.namespaced) return { collection: `${path}/${resource.name}` };
    const namespace = String(metadata.namespace || defaultNamespace);
    return { collection: `${path}${apiPath`/namespaces/${namespace}`}/${resource.name}`, namespace };
  }

  async #ask(path: string, kind: string, { anew = false } = {}): Promise<V1APIResource | undefined> {
    const known = anew ? undefined : this.#resources.get(path);
    const asked = known ?? this.#load(path);
    this.#resources.set(path, asked);
    return (await asked).find(resource => resource.kind === kind && !resource.name.includes('/'));
  }

  async #load(path: string): Promise<V1APIResource[]> {
    return (await this.client.find<V1APIResourceList>(path))?.resources ?? [];
  }
}
