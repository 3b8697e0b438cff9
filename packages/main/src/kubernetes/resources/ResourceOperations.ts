/*
 * Turns calls about one kind of resource into requests to the API of a cluster. The paths come
 * from `ResourcePaths`, and the client from the kubeconfig as it is at the time of the call, so
 * nothing is kept in between. Creating and deleting run inside `#track`, which reports success as
 * well as failure; `read` reports failures alone, and the lists report nothing.
 */
import type { KubernetesObject, V1NamespaceList, V1PodList } from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import {
  type HarvikRoute,
  type KubernetesResourceName,
  type KubernetesResources,
  kubernetesKinds,
} from '@velkor-desktop/core-api/kubernetes-resources';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { ClusterClients } from '../client/ClusterClients.ts';
import { describeFailure } from '../client/describeFailure.ts';
import type { CurrentContext } from '../kubeconfig/CurrentContext.ts';
import { deleteObject } from './deleteObject.ts';
import { ReplacedError } from './ReplacedError.ts';
import type { ResourcePaths } from './ResourcePaths.ts';

/** Reads, creates and deletes single objects, in the current context's cluster unless another is named. */
export class ResourceOperations {
  constructor(
    private readonly current: CurrentContext,
    private readonly clients: ClusterClients,
    private readonly paths: ResourcePaths,
    private readonly telemetry: UsageTracker,
  ) {}

  async create<Name extends KubernetesResourceName>(
    resource: Name,
    contextName: string,
    namespace: string,
    object: KubernetesResources[Name],
  ): Promise<KubernetesResources[Name]> {
    return this.#track(`kubernetesCreate${kubernetesKinds[resource].kind}`, () => {
      const client = this.clients.forUser(this.current.kubeconfig, contextName);
      // A new object is posted to the list of its kind, not to a path of its own; its name is in
      // the body.
      return client.request(this.paths.listOf(resource, namespace), { method: 'POST', body: object });
    });
  }

  /**
   * The empty namespace suits what is cluster-wide, as `listOf` leaves it out there. For anything
   * else one must be given, or the path has an empty segment.
   */
  async read<Name extends KubernetesResourceName>(
    resource: Name,
    name: string,
    namespace = '',
    contextName?: string,
  ): Promise<KubernetesResources[Name]> {
    try {
      const path = this.paths.objectOf(resource, namespace, name);
      const client = this.clients.forApplication(this.current.kubeconfig, contextName);
      return withoutManagedFields(await client.request<KubernetesResources[Name]>(path));
    } catch (error: unknown) {
      const scope = resource === 'nodes' ? '' : 'Namespaced';
      // Failed reads of pods aren't reported, but their error reaches the caller like any other.
      if (resource !== 'pods') {
        const event = `kubernetesRead${scope}${kubernetesKinds[resource].kind}.error`;
        this.telemetry.track(event, { error: describeFailure(error) });
      }
      throw error;
    }
  }

  /** Deletes what was shown there, and nothing of the same name. What somebody else has deleted is gone, too. */
  async delete(
    resource: KubernetesResourceName,
    name: string,
    scope: KubernetesScope,
    uid: string,
  ): Promise<void> {
    // For ingresses the event is `kubernetesDeleteingress`, whatever their kind is called; the
    // error below still takes the kind.
    const kind = resource === 'ingresses' ? 'ingress' : kubernetesKinds[resource].kind;
    await this.#track(`kubernetesDelete${kind}`, async () => {
      const { client, namespace } = this.current.forUser(scope);
      const path = this.paths.objectOf(resource, namespace, name);
      // A 404 counts as done, so this is thrown only on a 409, when the uid no longer fits. It is
      // thrown inside `#track`, which reports it as a failure.
      if (!(await deleteObject(client, path, uid)))
        throw new ReplacedError(kubernetesKinds[resource].kind, name);
    });
  }

  async listNamespacedPod(
    namespace: string,
    fieldSelector?: string,
    labelSelector?: string,
  ): Promise<V1PodList> {
    return this.current.forUser().client.request(this.paths.listOf('pods', namespace), {
      query: { fieldSelector, labelSelector },
    });
  }

  async listNamespaces(): Promise<V1NamespaceList> {
    return this.current.forUser().client.request('/api/v1/namespaces');
  }

  /** Those of the current namespace; none where the cluster doesn't know of routes. */
  async listRoutes(): Promise<HarvikRoute[]> {
    try {
      const { client, namespace } = this.current.forUser();
      const path = this.paths.listOf('routes', namespace);
      return (await client.request<{ items: HarvikRoute[] }>(path)).items;
    } catch {
      // Every failure ends here, denied access too, so an empty list doesn't prove that there are
      // no routes.
      return [];
    }
  }

  async #track<Result>(event: string, act: () => Promise<Result>): Promise<Result> {
    try {
      // Without `await`, a rejected promise would pass the `catch` by and be reported as a
      // success.
      const result = await act();
      this.telemetry.track(event);
      return result;
    } catch (error: unknown) {
      this.telemetry.track(event, { error: describeFailure(error) });
      throw error;
    }
  }
}

/** They say who changed what, are long, and nobody looks at them. */
function withoutManagedFields<Item extends KubernetesObject>(object: Item): Item {
  // The rest is a copy, so the object received stays as it was; one without metadata gets an empty
  // one.
  const { managedFields: _, ...metadata } = object.metadata ?? {};
  return { ...object, metadata };
}
