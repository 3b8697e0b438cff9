import type { KubernetesObject } from '@kubernetes/client-node';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { apiPath } from '../client/apiPath.ts';
import type { ClusterClient } from '../client/ClusterClient.ts';
import type { ClusterClients } from '../client/ClusterClients.ts';
import { ClusterError } from '../client/ClusterError.ts';
import type { CurrentContext } from '../kubeconfig/CurrentContext.ts';
import type { ApiGroups } from './ApiGroups.ts';

const SERVER_ERROR = 500;

/**
 * Leads to the first project of each context that becomes the current one. Where there are projects, people work in one of them,
 * and may not even see the default namespace.
 */
export class FirstProject {
  /** It is still to be found. */
  #isMissing = false;

  constructor(
    private readonly current: CurrentContext,
    private readonly clients: ClusterClients,
    private readonly apiGroups: ApiGroups,
    /** The API group of projects. */
    private readonly group: string,
    private readonly setNamespace: (namespace: string) => Promise<void>,
  ) {
    current.onDidLeave(what => {
      this.#isMissing = what === 'context';
      this.goThere();
    });
  }

  /** Does nothing once that is done. To be called again when the cluster is there, which may not have answered before. */
  goThere(): void {
    if (!this.#isMissing) return;
    this.#isMissing = false;
    const { name } = this.current;
    this.#choose().catch((error: unknown) => {
      console.warn(`unable to list namespaces: ${messageOf(error)}`);
      // What stands before a cluster that is down may answer for it.
      const isDown = error instanceof ClusterError && (error.status ?? SERVER_ERROR) >= SERVER_ERROR;
      if (isDown && name === this.current.name) this.#isMissing = true;
    });
  }

  async #choose(): Promise<void> {
    const { name, kubeconfig } = this.current;
    const context = name === undefined ? undefined : kubeconfig.findContext(name);
    if (!context || context.namespace || !(await this.apiGroups.list()).includes(this.group)) return;
    const project = await findFirst(this.clients.forApplication(kubeconfig), this.group);
    const isStillThere = this.current.name === name && this.current.namespace === 'default';
    if (project && isStillThere) await this.setNamespace(project);
  }
}

/** The first project that the user sees, or namespace where the projects can't be listed. */
async function findFirst(client: ClusterClient, group: string): Promise<string | undefined> {
  const readFirst = async (path: string): Promise<string | undefined> => {
    const { items } = await client.request<{ items: KubernetesObject[] }>(path, { query: { limit: 1 } });
    return items[0]?.metadata?.name;
  };
  try {
    return await readFirst(apiPath`/apis/${group}/v1/projects`);
  } catch {
    return readFirst('/api/v1/namespaces');
  }
}
