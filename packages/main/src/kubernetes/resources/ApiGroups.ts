import type { V1APIGroupList } from '@kubernetes/client-node';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { CurrentContext } from '../kubeconfig/CurrentContext.ts';

const TIMEOUT = 5000;

/** Knows what the current context's cluster has beside the usual resources. */
export class ApiGroups {
  #names: Promise<readonly string[]> | undefined;

  constructor(private readonly current: CurrentContext) {
    current.onDidLeave(what => {
      if (what === 'context') this.#names = undefined;
    });
  }

  /** No while the cluster doesn't answer. */
  async isAPIGroupSupported(name: string): Promise<boolean> {
    try {
      return (await this.list()).includes(name);
    } catch (error: unknown) {
      // Many clusters run only while somebody works with them.
      console.warn(`Error while fetching API groups: ${messageOf(error)}`);
      return false;
    }
  }

  /** Fails while the cluster doesn't answer. It is asked again then. */
  async list(): Promise<readonly string[]> {
    const asked = this.#names ?? this.#fetch();
    this.#names = asked;
    try {
      return await asked;
    } catch (error: unknown) {
      if (this.#names === asked) this.#names = undefined;
      throw error;
    }
  }

  async #fetch(): Promise<readonly string[]> {
    const { client } = this.current.forApplication();
    const { groups } = await client.request<V1APIGroupList>('/apis', { timeout: TIMEOUT });
    return groups.map(({ name }) => name);
  }
}
