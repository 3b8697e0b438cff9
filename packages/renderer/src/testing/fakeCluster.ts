/*
 * Answers the page's Kubernetes calls from memory. The constructor puts the answers on the shared
 * fake page, which forgets them before each test, so every test needs a cluster of its own.
 * Answers read scope and health when they are called; after changing those, call refresh. Objects
 * are kept by resource, and set and remove pass each change on to the followers of that resource.
 */
import type { KubernetesObject } from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { ContextHealth, ResourceChanges } from '@velkor-desktop/core-api/kubernetes-monitoring';
import { type KubernetesResourceName, kubernetesKinds } from '@velkor-desktop/core-api/kubernetes-resources';
import { page } from './fakePage.ts';

/** Stands for the main process's knowledge of one cluster; to be made before what shows it is rendered. */
export class FakeCluster {
  readonly #followers = new Map<KubernetesResourceName, Set<(changes: ResourceChanges) => void>>();
  /**
   * By resource, then by uid.
   */
  readonly #objects = new Map<KubernetesResourceName, Map<string, KubernetesObject>>();

  constructor(
    public scope: KubernetesScope = { contextName: 'kind', namespace: 'default' },
    public health: Partial<ContextHealth> = {},
  ) {
    page.answer({
      kubernetesGetDetailedContexts: async () => [
        { name: this.scope.contextName, cluster: 'kind', user: 'kind', currentContext: true },
      ],
      kubernetesGetCurrentContextName: async () => this.scope.contextName,
      kubernetesGetCurrentNamespace: async () => this.scope.namespace,
      kubernetesListNamespaces: async () => ({
        items: ['default', 'prod'].map(name => ({ metadata: { name } })),
      }),
      kubernetesGetContextsHealths: async () => [
        {
          contextName: this.scope.contextName,
          checking: false,
          reachable: true,
          offline: false,
          ...this.health,
        },
      ],
      kubernetesGetContextsPermissions: async () => [],
      kubernetesGetResourcesCount: async () => [],
      kubernetesGetActiveResourcesCount: async () => [],
      getContributedMenus: async () => [],
      getConfigurationValue: async () => undefined,
      getCancellableTokenSource: async () => 1,
      cancelToken: async () => {},
      telemetryPage: async () => {},
      writeWindowStorage: async () => {},
      // The scope is ignored: followers hear of all objects of their resource.
      kubernetesFollowResources: async (_scope, resource, callback) => {
        const followers = this.#followers.get(resource) ?? new Set();
        this.#followers.set(resource, followers.add(callback));
        const known = this.#objects.get(resource);
        // A late follower gets at once what was set before. If nothing ever was, it hears nothing,
        // as if the cluster had not answered yet; calling set without objects makes that an empty
        // list.
        if (known) callback({ complete: true, changed: JSON.stringify([...known.values()]), removed: [] });
      },
    });
    this.refresh();
  }

  /** Has the page ask again where it is. */
  refresh(): void {
    window.dispatchEvent(new Event('extensions-already-started'));
  }

  /** Adds objects, or changes those of the same name. */
  set(resource: KubernetesResourceName, ...objects: KubernetesObject[]): void {
    const known = this.#objects.get(resource) ?? new Map<string, KubernetesObject>();
    this.#objects.set(resource, known);
    const changed = objects.map(object => this.#complete(resource, object));
    for (const object of changed) known.set(object.metadata?.uid ?? '', object);
    // Followers get only what changed, not the whole list.
    this.#tell(resource, { complete: true, changed: JSON.stringify(changed), removed: [] });
  }

  /**
   * Takes uids. An object that was set without one has its name as its uid.
   */
  remove(resource: KubernetesResourceName, ...uids: string[]): void {
    for (const uid of uids) this.#objects.get(resource)?.delete(uid);
    this.#tell(resource, { complete: true, changed: '[]', removed: uids });
  }

  /**
   * Fills in what a test leaves out. In the default scope, a pod with just the name "api" gets the
   * uid "api" and the namespace "default"; nodes get no namespace. Objects of the same name in two
   * namespaces need uids of their own, or the second replaces the first.
   */
  #complete(resource: KubernetesResourceName, object: KubernetesObject): KubernetesObject {
    const name = object.metadata?.name ?? 'web';
    const { namespace } = this.scope;
    return {
      apiVersion: 'v1',
      kind: kubernetesKinds[resource].kind,
      ...object,
      metadata: { uid: name, name, ...(resource !== 'nodes' && { namespace }), ...object.metadata },
    };
  }

  #tell(resource: KubernetesResourceName, changes: ResourceChanges): void {
    for (const callback of this.#followers.get(resource) ?? []) callback(changes);
  }
}
