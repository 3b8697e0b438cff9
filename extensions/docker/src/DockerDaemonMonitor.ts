import { realpath } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import {
  type Disposable,
  type DisposableLike,
  type ExtensionContext,
  env,
  type Provider,
  type ProviderConnectionStatus,
  provider,
  window,
} from '@velkor-desktop/api';
import { quoteAsCode } from '@velkor-desktop/core-api/quoteAsCode';
import type { DockerContextInfo } from '@velkor-desktop/docker-extension-api';
import { StrangeSocketError } from '@velkor-desktop/system/connectToEngine';
import { getEngineId } from '@velkor-desktop/system/getEngineId';
import { isTimeout, pingEngine } from '@velkor-desktop/system/pingEngine';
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
  /** By the context's name, like the next two. */
  readonly #connectionDisposables = new Map<string, Disposable>();
  readonly #connectionStatuses = new Map<string, ProviderConnectionStatus>();
  readonly #connectionSocketPaths = new Map<string, string>();
  /** The sockets on which nobody has answered the last ping. */
  readonly #silentSocketPaths = new Set<string>();
  /** Of the engines that answer on named pipes, by path. */
  readonly #engineIds = new Map<string, string>();
  /** What tells the user of sockets that are closed to them, by path. */
  readonly #refusals = new Map<string, DisposableLike | undefined>();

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
    const contexts = await this.#listContextsOfEngines();
    for (const context of contexts) {
      await this.#updateConnection(context);
      if (this.#stopLoop) return;
    }
    const names = new Set(contexts.map(({ name }) => name));
    for (const name of this.#connectionDisposables.keys()) {
      if (!names.has(name)) this.disposeConnectionForContext(name);
    }
    const hosts = contexts.map(({ endpoints }) => endpoints.docker.host);
    const socketPaths = new Set(hosts.map(host => this.#dockerContextHandler.parseEndpoint(host)));
    for (const socketPath of this.#refusals.keys()) {
      if (!socketPaths.has(socketPath)) this.#forgetRefusal(socketPath);
    }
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
  }

  /** An engine with a connection may miss one ping: to call it stopped takes its logs and terminals from the user. */
  protected async isDockerDaemonAlive(socketPath: string): Promise<boolean> {
    const wasSilent = this.#silentSocketPaths.delete(socketPath);
    try {
      const isAlive = await pingEngine(socketPath, '/_ping');
      this.#forgetRefusal(socketPath);
      return isAlive;
    } catch (error: unknown) {
      if (isRefusal(error)) this.#followRefusal(socketPath);
      if (error instanceof StrangeSocketError) this.#tellOfStranger(socketPath, error);
      if (!isTimeout(error)) {
        this.#engineIds.delete(socketPath);
        return false;
      }
      this.#silentSocketPaths.add(socketPath);
      return !wasSilent && [...this.#connectionSocketPaths.values()].includes(socketPath);
    }
  }

  /** Who has no other engine would miss this one. In the first pass, others may not be connected yet. */
  #followRefusal(socketPath: string): void {
    const isFirst = !this.#refusals.has(socketPath);
    let notification = this.#refusals.get(socketPath);
    const connections = provider.getContainerConnections().map(({ connection }) => connection);
    if (connections.some(connection => connection.status() === 'started')) {
      notification?.dispose();
      notification = undefined;
    } else if (!isFirst) notification ??= this.#tellOfRefusal(socketPath);
    this.#refusals.set(socketPath, notification);
  }

  #tellOfRefusal(socketPath: string): DisposableLike {
    const group = env.isWindows ? 'docker-users' : 'docker';
    return warn(
      'Docker refuses your user',
      `You may not open ${quoteAsCode(socketPath)}. Add your user to the group that may, mostly "${group}", then log in again.`,
    );
  }

  /** Also who has another engine: somebody has made a context for this one. */
  #tellOfStranger(socketPath: string, { path }: StrangeSocketError): void {
    if (this.#refusals.has(socketPath)) return;
    const body = `${quoteAsCode(path)} belongs to another user, who could pose as your engine. Let it have its socket in a folder to which only you may write.`;
    this.#refusals.set(socketPath, warn('A Docker engine is not connected', body));
  }

  #forgetRefusal(socketPath: string): void {
    this.#refusals.get(socketPath)?.dispose();
    this.#refusals.delete(socketPath);
  }

  protected isDisguisedVelkor(socketPath: string): Promise<boolean> {
    return pingEngine(socketPath, '/libvelkor/_ping').catch((error: unknown) => {
      console.debug('Error while pinging docker as velkor', error);
      return false;
    });
  }

  /** Without those that lead to the engine of an earlier one, whose containers would stand twice in every list. */
  async #listContextsOfEngines(): Promise<DockerContextInfo[]> {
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
    return [...engines.values()];
  }

  /** Answers the same for every way to an engine. */
  async #identifyEngine(socketPath: string): Promise<string> {
    if (!env.isWindows) return realpath(socketPath).catch(() => socketPath);
    // Docker Desktop has two pipes for its engine, and no link between them.
    const id = this.#engineIds.get(socketPath) ?? (await getEngineId(socketPath).catch(() => undefined));
    if (id) this.#engineIds.set(socketPath, id);
    return id ?? socketPath;
  }

  async #updateConnection(context: DockerContextInfo): Promise<void> {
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
    const isElsewhere = this.#connectionSocketPaths.get(name) !== socketPath;
    if (isVelkor || isElsewhere) this.disposeConnectionForContext(name);
    if (this.#connectionDisposables.has(name)) {
      this.#connectionStatuses.set(name, isAlive ? 'started' : 'stopped');
    } else if (isAlive && !isVelkor) {
      this.#addConnection(context, socketPath);
    }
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

function warn(title: string, body: string): DisposableLike {
  return window.showNotification({ title, body, type: 'warn', highlight: true, silent: true });
}

/** Named pipes of Windows answer with another code than sockets. */
function isRefusal(error: unknown): boolean {
  return error instanceof Error && 'code' in error && ['EACCES', 'EPERM'].includes(String(error.code));
}
