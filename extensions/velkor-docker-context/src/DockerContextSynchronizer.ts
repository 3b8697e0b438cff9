/*
 * Follows the engines through the provider's events, and has the Docker extension write or remove
 * their contexts. Events and init only append steps to one chain of promises, which run one after
 * the other. A started engine gets a context and a stopped one loses it; when a connection is
 * unregistered, all recorded engines are compared with those still registered.
 */
import { type ContainerProviderConnection, type DisposableLike, provider } from '@velkor-desktop/api';
import type { DockerExtensionApi } from '@velkor-desktop/docker-extension-api';
import { pingEngine } from '@velkor-desktop/system/pingEngine';
import { isOwnDescription, toDockerContext, toDockerContextName } from './dockerContext.ts';

/** Keeps a context of the Docker CLI for each Velkor engine that runs. */
export class DockerContextSynchronizer {
  readonly #subscriptions: DisposableLike[] = [];
  /** The engines that have a context, by their sockets. */
  readonly #connections = new Map<string, ContainerProviderConnection>();
  /** One change follows the other, so that the last word on a context is also the last to be written. */
  #changes: Promise<void> = Promise.resolve();

  constructor(private readonly docker: DockerExtensionApi) {
    const follow = ({ connection }: { connection: ContainerProviderConnection }): void => {
      void this.processUpdatedConnection(connection);
    };
    provider.onDidUpdateContainerConnection(follow, undefined, this.#subscriptions);
    provider.onDidRegisterContainerConnection(follow, undefined, this.#subscriptions);
    const removeOutdated = (): void => {
      // The engines are compared when the step's turn comes, not at the event: one that has been
      // registered again by then keeps its context.
      this.#changes = this.#changes.then(() => this.#removeOutdated());
    };
    provider.onDidUnregisterContainerConnection(removeOutdated, undefined, this.#subscriptions);
  }

  async init(): Promise<void> {
    // The steps still run in the order of the connections. On macOS, where all write to the same
    // context, the last engine gets it.
    await Promise.all(getStartedConnections().map(connection => this.processUpdatedConnection(connection)));
  }

  dispose(): void {
    for (const subscription of this.#subscriptions) subscription.dispose();
    // What ends together with the application comes back with it.
    this.#connections.clear();
  }

  protected processUpdatedConnection(connection: ContainerProviderConnection): Promise<void> {
    if (connection.type !== 'velkor') return Promise.resolve();
    // Read at the event, not in the step: a start and a stop in quick succession become a creation
    // and then a removal. Any other status changes nothing.
    const status = connection.status();
    // After a rejection `then` would skip all later steps, so #create and #remove catch what the
    // Docker extension throws.
    this.#changes = this.#changes.then(async () => {
      if (status === 'started') await this.#create(connection);
      else if (status === 'stopped') await this.#remove(connection);
    });
    return this.#changes;
  }

  /** An engine may run on without its connection. */
  async #removeOutdated(): Promise<void> {
    const registered = new Set(getConnections().map(({ endpoint }) => endpoint.socketPath));
    for (const [socketPath, connection] of this.#connections) {
      if (registered.has(socketPath)) continue;
      // No answer counts as stopped. An engine that answers stays recorded, and is asked again
      // when the next connection goes.
      const isRunning = await pingEngine(socketPath, '/_ping').catch(() => false);
      // dispose may have emptied the map during the ping, and then the context stays.
      if (!isRunning && this.#connections.has(socketPath)) await this.#remove(connection);
    }
  }

  async #create(connection: ContainerProviderConnection): Promise<void> {
    // Recorded before the context is written, so that the engine's end is handled even if the
    // writing fails.
    this.#connections.set(connection.endpoint.socketPath, connection);
    try {
      const context = toDockerContext(connection);
      await this.#refuseOthers(context.name);
      await this.docker.createContext(context);
    } catch (error: unknown) {
      console.warn(`Error creating Docker context for Velkor machine ${connection.name}`, error);
    }
  }

  /** Another engine that shares the context takes it over. */
  async #remove({ name, endpoint }: ContainerProviderConnection): Promise<void> {
    this.#connections.delete(endpoint.socketPath);
    const contextName = toDockerContextName(name);
    // Names can meet outside macOS, too: engines `box` and `velkor-box` both lead to `velkor-box`.
    // The engine's own socket is left out, or it could inherit from itself.
    const heir = getStartedConnections().find(
      other =>
        toDockerContextName(other.name) === contextName && other.endpoint.socketPath !== endpoint.socketPath,
    );
    if (heir) return this.#create(heir);
    try {
      await this.#refuseOthers(contextName);
      await this.docker.removeContext(contextName);
    } catch (error: unknown) {
      console.warn(`Error removing Docker context ${contextName}`, error);
    }
  }

  async #refuseOthers(contextName: string): Promise<void> {
    // A name that isn't taken passes. One that is taken passes only with a description like
    // `Velkor machine box`.
    const present = (await this.docker.listContexts()).find(({ name }) => name === contextName);
    if (present && !isOwnDescription(present.metadata.description)) {
      throw new Error(`The context ${contextName} is the user's, and stays as it is`);
    }
  }
}

function getStartedConnections(): ContainerProviderConnection[] {
  return getConnections().filter(connection => connection.status() === 'started');
}

/** Without those that contexts lead to: each would keep its own context. */
function getConnections(): ContainerProviderConnection[] {
  return provider
    .getContainerConnections()
    .map(({ connection }) => connection)
    .filter(({ type }) => type === 'velkor');
}
