import { realpath } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import {
  type Disposable,
  type ExtensionContext,
  env,
  type Provider,
  type ProviderConnectionStatus,
  provider,
} from '@velkor-desktop/api';
import type { DockerContextInfo } from '@velkor-desktop/docker-extension-api';
import { askEngineId } from '@velkor-desktop/system/askEngineId';
import { isTimeout, pingEngine } from '@velkor-desktop/system/pingEngine';
import { ClosedSockets } from './ClosedSockets.ts';
import type { DockerContextHandler } from './DockerContextHandler.ts';
import { getDockerInstallation, type InstalledDocker } from './getDockerInstallation.ts';

const PAUSE_BETWEEN_PASSES = 5000;
/** The Docker CLI can be updated while its engine goes on, but needn't be started again every few seconds. */
const VERSION_HOLDS = 300_000;

/** Shows the Docker engine behind each context of the Docker CLI as a connection, as long as the context is there. */
export class DockerDaemonMonitor {
  readonly #extensionContext: ExtensionContext;
  readonly #dockerContextHandler: DockerContextHandler;
  #stopLoop = false;
  #provider: Provider | undefined;
  #installation: InstalledDocker | undefined;
  #versionHoldsUntil = 0;
  /** By the context's name, like the next three. */
  readonly #connectionDisposables = new Map<string, Disposable>();
  readonly #connectionStatuses = new Map<string, ProviderConnectionStatus>();
  readonly #connectionSocketPaths = new Map<string, string>();
  readonly #connectionEngines = new Map<string, string>();
  /** The sockets on which nobody has answered the last ping. */
  readonly #silentSocketPaths = new Set<string>();
  /** Of the engines that answer on named pipes, by path. */
  readonly #engineIds = new Map<string, string>();
  readonly #closedSockets = new ClosedSockets();

  constructor(extensionContext: ExtensionContext, dockerContextHandler: DockerContextHandler) {
    this.#extensionContext = extensionContext;
    this.#dockerContextHandler = dockerContextHandler;
  }

  start(): void {
    this.monitorDaemon().catch((error: unknown) => {
      console.error('Error while monitoring docker daemon', error);
      env.createTelemetryLogger().logError('monitorDaemonFailed', { error });
    });
  }

  /** A pass that is under way registers nothing more. */
  stop(): void {
    this.#stopLoop = true;
  }

  /** Brings the provider and its connections up to date with the Docker CLI, its contexts and their engines. */
  async updateProvider(): Promise<void> {
    const engines = await this.#listContextsOfEngines();
    const contexts = [...engines.values()];
    for (const [engine, context] of engines) {
      await this.#updateConnection(context, engine);
      if (this.#stopLoop) return;
    }
    const names = new Set(contexts.map(({ name }) => name));
    for (const name of this.#connectionDisposables.keys()) {
      if (!names.has(name)) this.disposeConnectionForContext(name);
    }
    this.#closedSockets.retain(
      contexts.flatMap(
        ({ endpoints }) => this.#dockerContextHandler.parseEndpoint(endpoints.docker.host) ?? [],
      ),
    );
    await this.#describeProvider();
  }

  protected async monitorDaemon(): Promise<void> {
    if (this.#stopLoop) return;
    await this.updateProvider().catch((error: unknown) => {
      console.debug('Error while updating the docker connections', error);
    });
    await this.timeout(PAUSE_BETWEEN_PASSES);
    this.start();
  }

  protected timeout(time: number): Promise<void> {
    return setTimeout(time);
  }

  protected initProvider(): Provider {
    return provider.createProvider({
      name: 'Docker',
      id: 'docker',
      status: 'ready',
      images: { icon: './icon.png', logo: './logo.png' },
    });
  }

  protected registerConnectionForContext(
    provider: Provider,
    { name }: DockerContextInfo,
    socketPath: string,
  ): Disposable {
    this.#connectionStatuses.set(name, 'started');
    return provider.registerContainerProviderConnection({
      name,
      displayName: name === 'default' ? 'Docker' : name,
      type: 'docker',
      status: () => this.#connectionStatuses.get(name) ?? 'stopped',
      endpoint: { socketPath },
    });
  }

  protected disposeConnectionForContext(name: string): void {
    this.#connectionDisposables.get(name)?.dispose();
    this.#connectionDisposables.delete(name);
    this.#connectionStatuses.delete(name);
    this.#connectionSocketPaths.delete(name);
    this.#connectionEngines.delete(name);
  }

  /** An engine with a connection may miss one ping: to call it stopped takes its logs and terminals from the user. */
  protected async isDockerDaemonAlive(socketPath: string): Promise<boolean> {
    const wasSilent = this.#silentSocketPaths.delete(socketPath);
    try {
      const isAlive = await pingEngine(socketPath, '/_ping');
      this.#closedSockets.forget(socketPath);
      return isAlive;
    } catch (error: unknown) {
      this.#closedSockets.note(socketPath, error);
      if (!isTimeout(error)) {
        this.#engineIds.delete(socketPath);
        return false;
      }
      this.#silentSocketPaths.add(socketPath);
      return !wasSilent && [...this.#connectionSocketPaths.values()].includes(socketPath);
    }
  }

  protected isDisguisedVelkor(socketPath: string): Promise<boolean> {
    return pingEngine(socketPath, '/libvelkor/_ping').catch((error: unknown) => {
      console.debug('Error while pinging docker as velkor', error);
      return false;
    });
  }

  /** Without those that lead to the engine of an earlier one, whose containers would stand twice in every list. */
  async #listContextsOfEngines(): Promise<Map<string, DockerContextInfo>> {
    const contexts = await this.#dockerContextHandler.listContexts();
    // A context that comes later doesn't take over a connection that is in use.
    const isNew = ({ name }: DockerContextInfo): number => (this.#connectionDisposables.has(name) ? 0 : 1);
    contexts.sort((a, b) => isNew(a) - isNew(b));
    const engines = new Map<string, DockerContextInfo>();
    for (const context of contexts) {
      const { host = '' } = context.endpoints.docker;
      const socketPath = this.#dockerContextHandler.parseEndpoint(host);
      const engine = socketPath ? await this.#identifyEngine(socketPath) : host;
      if (!engines.has(engine)) engines.set(engine, context);
    }
    return engines;
  }

  /** Answers the same for every way to an engine. */
  async #identifyEngine(socketPath: string): Promise<string> {
    if (!env.isWindows) return realpath(socketPath).catch(() => socketPath);
    // Docker Desktop has two pipes for its engine, and no link between them.
    const id = this.#engineIds.get(socketPath) ?? (await askEngineId(socketPath).catch(() => undefined));
    if (id) this.#engineIds.set(socketPath, id);
    return id ?? socketPath;
  }

  async #updateConnection(context: DockerContextInfo, engine: string): Promise<void> {
    const { name } = context;
    const { host } = context.endpoints.docker;
    const socketPath = this.#dockerContextHandler.parseEndpoint(host);
    if (!socketPath) {
      console.debug(`Skipping docker context '${name}': unsupported endpoint '${host}'`);
      this.disposeConnectionForContext(name);
      return;
    }
    const isAlive = await this.isDockerDaemonAlive(socketPath);
    // A Velkor engine answers like a Docker engine too, but has a connection of its own kind.
    const isSilent = this.#silentSocketPaths.has(socketPath);
    const isVelkor = isAlive && !isSilent && (await this.isDisguisedVelkor(socketPath));
    if (this.#stopLoop) return;
    // An engine on Windows can be late to tell which it is.
    const id = env.isWindows ? this.#engineIds.get(socketPath) : engine;
    const isElsewhere =
      this.#connectionSocketPaths.get(name) !== socketPath ||
      // `/var/run/docker.sock` can be a link, which others turn to their engines.
      (isAlive && id !== undefined && (this.#connectionEngines.get(name) ?? id) !== id);
    if (isVelkor || isElsewhere) this.disposeConnectionForContext(name);
    if (this.#connectionDisposables.has(name)) {
      this.#connectionStatuses.set(name, isAlive ? 'started' : 'stopped');
    } else if (isAlive && !isVelkor) {
      this.#addConnection(context, socketPath);
    }
    if (isAlive && !isVelkor && id !== undefined) this.#connectionEngines.set(name, id);
  }

  #addConnection(context: DockerContextInfo, socketPath: string): void {
    const { subscriptions } = this.#extensionContext;
    if (!this.#provider) {
      this.#provider = this.initProvider();
      subscriptions.push(this.#provider);
    }
    const registration = this.registerConnectionForContext(this.#provider, context, socketPath);
    subscriptions.push(registration);
    this.#connectionDisposables.set(context.name, registration);
    this.#connectionSocketPaths.set(context.name, socketPath);
  }

  /** An engine can run without the Docker CLI, as on a machine that only lends its socket. */
  async #describeProvider(): Promise<void> {
    if (!this.#provider) return;
    const isRunning = [...this.#connectionStatuses.values()].includes('started');
    if (!isRunning || !this.#installation || performance.now() >= this.#versionHoldsUntil) {
      this.#installation = await getDockerInstallation();
      this.#versionHoldsUntil = performance.now() + VERSION_HOLDS;
    }
    const idleStatus = this.#installation ? 'stopped' : 'not-installed';
    this.#provider.updateVersion(this.#installation?.version);
    this.#provider.updateStatus(isRunning ? 'started' : idleStatus);
  }
}
