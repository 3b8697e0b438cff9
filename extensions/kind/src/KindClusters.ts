import { setTimeout as sleep } from 'node:timers/promises';
import { type ContainerInfo, containerEngine, type Disposable, type Provider } from '@velkor-desktop/api';
import type { KindCli } from './KindCli.ts';
import type { KindCluster } from './KindCluster.ts';
import { KindConnection } from './KindConnection.ts';

/** Every node has it, with the cluster's name. */
const CLUSTER_LABEL = 'io.x-k8s.kind.cluster';
const ROLE_LABEL = 'io.x-k8s.kind.role';
const API_KIND_INTERNAL_API_PORT = 6443;
const ENGINE_PATIENCE = 3000;
/** Busy engines tell of something all the time. */
const SEARCH_PAUSE = 200;

interface RegisteredConnection {
  connection: KindConnection;
  registration: Disposable;
}

/** Finds the clusters among the containers of all engines, and shows each one as a connection. */
export class KindClusters {
  /** By engine and cluster: engines don't know each other's names. */
  readonly #registered = new Map<string, RegisteredConnection>();
  #lastSearch: Promise<void> = Promise.resolve();
  #isSearchWaiting = false;
  #pause: Promise<void> = Promise.resolve();

  constructor(
    private readonly provider: Pick<Provider, 'registerKubernetesProviderConnection'>,
    private readonly cli: Pick<KindCli, 'runFor'>,
  ) {}

  get registeredKubernetesConnections(): KindConnection[] {
    return [...this.#registered.values()].map(({ connection }) => connection);
  }

  /** One search at a time: whoever asks meanwhile, however often, gets the result of one more. */
  searchKindClusters(): Promise<void> {
    if (!this.#isSearchWaiting) {
      this.#isSearchWaiting = true;
      this.#lastSearch = this.#lastSearch.then(() => this.#search());
    }
    return this.#lastSearch;
  }

  dispose(): void {
    this.#updateClusters(new Map());
  }

  async #search(): Promise<void> {
    await this.#pause;
    this.#isSearchWaiting = false;
    this.#pause = sleep(SEARCH_PAUSE);
    try {
      const containers = await containerEngine.listContainers();
      const nodes = containers.filter(({ Labels }) => Labels?.[CLUSTER_LABEL]);
      const clusters = Map.groupBy(nodes, ({ engineId, Labels }) => `${engineId}/${Labels[CLUSTER_LABEL]}`);
      const found = [...clusters].map(
        async ([key, ofCluster]) => [key, await describeCluster(ofCluster)] as const,
      );
      this.#updateClusters(new Map(await Promise.all(found)));
    } catch (error: unknown) {
      console.error('Unable to look for kind clusters', error);
    }
  }

  #updateClusters(clusters: ReadonlyMap<string, KindCluster>): void {
    for (const [key, { registration }] of this.#registered) {
      if (clusters.has(key)) continue;
      this.#registered.delete(key);
      registration.dispose();
    }
    for (const [key, cluster] of clusters) {
      const known = this.#registered.get(key);
      if (known) known.connection.cluster = cluster;
      else this.#register(key, cluster);
    }
  }

  #register(key: string, cluster: KindCluster): void {
    const isTaken = this.registeredKubernetesConnections.some(({ name }) => name === cluster.name);
    const name = isTaken ? `${cluster.name} (${cluster.engineName})` : cluster.name;
    const connection = new KindConnection(name, cluster, this.cli);
    const registration = this.provider.registerKubernetesProviderConnection(connection);
    this.#registered.set(key, { connection, registration });
  }
}

/** @param nodes are those of one cluster, whose control plane stands for all */
async function describeCluster(nodes: ContainerInfo[]): Promise<KindCluster> {
  const controlPlane =
    nodes.find(findPublishedPort) ??
    nodes.find(({ Labels }) => Labels[ROLE_LABEL] === 'control-plane') ??
    nodes[0];
  if (!controlPlane) throw new Error('A cluster has at least one node');
  const { engineId, engineName, engineType, Labels } = controlPlane;
  const { status, configuredPort } = await inspectNode(controlPlane);
  return {
    name: Labels[CLUSTER_LABEL] ?? '',
    status: status === 'running' ? 'started' : 'stopped',
    apiPort: findPublishedPort(controlPlane) ?? configuredPort,
    engineId,
    engineName,
    engineType,
    nodes: [controlPlane, ...nodes.filter(node => node !== controlPlane)].map(({ Id }) => Id),
  };
}

function findPublishedPort({ Ports }: ContainerInfo): number | undefined {
  const port = Ports?.find(
    ({ PrivatePort, Type }) => PrivatePort === API_KIND_INTERNAL_API_PORT && Type === 'tcp',
  );
  return port?.PublicPort;
}

interface NodeDetails {
  status: string;
  /** A stopped cluster publishes nothing, but will have the same address when it is started. */
  configuredPort: number;
}

/** An engine still lists a container as running when it tells of its end. One that is silent keeps no other waiting. */
async function inspectNode({ engineId, Id, State }: ContainerInfo): Promise<NodeDetails> {
  try {
    const inspection = containerEngine.inspectContainer(engineId, Id);
    const details = await Promise.race([inspection, sleep(ENGINE_PATIENCE, undefined, { ref: false })]);
    if (!details) throw new Error(`The engine ${engineId} does not answer`);
    const bindings = details.HostConfig.PortBindings?.[`${API_KIND_INTERNAL_API_PORT}/tcp`];
    return { status: details.State.Status, configuredPort: Number(bindings?.[0]?.HostPort ?? 0) };
  } catch (error: unknown) {
    console.warn(`Unable to inspect the node ${Id}`, error);
    return { status: State, configuredPort: 0 };
  }
}
