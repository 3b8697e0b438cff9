/** Where a deployment goes: what there is to choose in the current context. */
export class ClusterTarget {
  contextName = $state<string>();
  namespace = $state('default');
  /** Nothing when the user may not list them. */
  namespaces = $state.raw<readonly string[]>();
  /** The group of the API with the routes of the Harvik platform; nothing on other clusters. */
  routesGroup = $state<string>();
  /** The address of the platform's own pages. */
  consoleUrl = $state<string>();

  async load(): Promise<void> {
    this.namespaces = undefined;
    this.routesGroup = undefined;
    this.consoleUrl = undefined;
    this.contextName = await window.kubernetesGetCurrentContextName();
    this.namespace = (await window.kubernetesGetCurrentNamespace()) || 'default';
    await Promise.all([this.#loadNamespaces(), this.#loadPlatform()].map(loading => loading.catch(ignore)));
  }

  async #loadNamespaces(): Promise<void> {
    const { items } = await window.kubernetesListNamespaces();
    this.namespaces = items.map(({ metadata }) => metadata?.name ?? '');
  }

  async #loadPlatform(): Promise<void> {
    const group = await window.getKubernetesRoutesGroup();
    if (!(await window.kubernetesIsAPIGroupSupported(group))) return;
    this.routesGroup = group;
    const { data } = await window.kubernetesReadNamespacedConfigMap(
      'console-public',
      'harvik-config-managed',
    );
    this.consoleUrl = data?.consoleURL;
  }
}

function ignore(error: unknown): void {
  console.debug('The cluster does not tell all about itself', error);
}
