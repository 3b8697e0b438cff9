import { randomUUID } from 'node:crypto';
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { ForwardConfig } from '@velkor-desktop/core-api/port-forward';
import { getFreePort, isFreePort } from '../../ports/freePorts.ts';
import type { CurrentContext } from '../kubeconfig/CurrentContext.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import { ForwardServer } from './ForwardServer.ts';
import { getForwardingSetup } from './ForwardTarget.ts';

/** Makes ports of the current context's workloads reachable on this machine, until another context is current. */
export class PortForwardService {
  /** In the order in which they were created; without a server while they start. */
  readonly #forwards = new Map<string, { config: ForwardConfig; server?: ForwardServer }>();
  /** Where each local port has led: a program that still uses one must not go on with another cluster. */
  readonly #ways = new Map<number, string>();

  constructor(
    private readonly current: CurrentContext,
    private readonly paths: ResourcePaths,
    private readonly apiSender: ApiSender,
  ) {
    current.onDidLeave(what => {
      if (what === 'context') this.dispose();
    });
  }

  getPortForwards(): ForwardConfig[] {
    return Array.from(this.#forwards.values(), ({ config }) => config);
  }

  /** Settles once the local port can be used: a higher one where the given one led to another context, or is forwarded. */
  async createPortForward(
    { name, namespace, kind, forward: { localPort: wantedPort, remotePort } }: Omit<ForwardConfig, 'id'>,
    scope: KubernetesScope,
  ): Promise<ForwardConfig> {
    const { way } = this.current;
    let localPort = wantedPort;
    const isTaken = () =>
      (this.#ways.get(localPort) ?? way) !== way ||
      this.getPortForwards().some(({ forward }) => forward.localPort === localPort);
    while (isTaken()) localPort = await getFreePort(localPort + 1);
    const forward = { localPort, remotePort };
    this.current.forUser(scope);
    const getClient = () => this.current.forApplication().client;
    const config: ForwardConfig = { id: randomUUID(), name, namespace, kind, forward };
    const entry: { config: ForwardConfig; server?: ForwardServer } = { config };
    this.#forwards.set(config.id, entry);
    this.#ways.set(localPort, way);
    this.#announce();
    try {
      if (!name) throw new Error('Found empty resource (Pod, Deployment or Service) name.');
      if (!namespace) throw new Error('Found empty namespace.');
      await isFreePort(localPort);
      entry.server = await ForwardServer.listen(
        localPort,
        getClient,
        silentPod => getForwardingSetup(getClient(), this.paths, config, silentPod),
        error => {
          if (error === config.error) return;
          config.error = error;
          this.#announce();
        },
      );
    } catch (error: unknown) {
      if (this.#forwards.delete(config.id)) this.#announce();
      throw error;
    }
    if (!this.#forwards.has(config.id)) {
      entry.server.dispose();
      throw new Error(`The port forwarding to "${name}" was ended before it had started.`);
    }
    return config;
  }

  deletePortForward({ id }: Pick<ForwardConfig, 'id'>): void {
    const forward = this.#forwards.get(id);
    if (!forward) throw new Error(`Forward configuration with id ${id} not found.`);
    forward.server?.dispose();
    this.#forwards.delete(id);
    this.#announce();
  }

  /** Ends them all. */
  dispose(): void {
    for (const { server } of this.#forwards.values()) server?.dispose();
    this.#forwards.clear();
    this.#announce();
  }

  #announce(): void {
    this.apiSender.send('kubernetes-port-forwards-update', this.getPortForwards());
  }
}
