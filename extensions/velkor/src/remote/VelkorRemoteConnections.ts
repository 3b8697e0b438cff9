import { createHash, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import {
  configuration,
  type Disposable,
  type ExtensionContext,
  env,
  type Provider,
} from '@velkor-desktop/api';
import { LONGEST_SOCKET_PATH } from '@velkor-desktop/system/connectToEngine';
import { queryVelkor } from '../engine/queryVelkor.ts';
import { VelkorRemoteSshTunnel } from './VelkorRemoteSshTunnel.ts';

/** A connection as the engine's program lists it. */
interface ConnectionListFormatJson {
  Name: string;
  /** Such as `ssh://me@host:22/run/velkor.sock`. */
  URI: string;
  /** The file of the private key. */
  Identity?: string;
  IsMachine?: boolean;
}

interface RemoteSystemConnection {
  /** As it was listed when the tunnel was made. */
  listed: ConnectionListFormatJson;
  sshTunnel: VelkorRemoteSshTunnel;
  connectionDisposable: Disposable;
}

const CONFIGURATION_REMOTE_ENABLED_KEY = 'system.connections.remote';
const PERIOD = 5000;
/** By then a tunnel mostly knows whether it works. */
const PATIENCE = 1000;
/** Where Windows' own SSH agent listens, which is off until the user wants it. */
const WINDOWS_AGENT = '\\\\.\\pipe\\openssh-ssh-agent';

/** Connects to the engines on other hosts that the engine's program knows, while the user wants that. */
export class VelkorRemoteConnections {
  readonly #connections = new Map<string, RemoteSystemConnection>();
  /** What was logged last, by what it is about. */
  readonly #failures = new Map<string, string>();
  #cycles: Promise<void> = Promise.resolve();
  #timer: NodeJS.Timeout | undefined;
  #isStopped = false;

  constructor(
    private readonly extensionContext: Pick<ExtensionContext, 'subscriptions'>,
    private readonly provider: Pick<Provider, 'registerContainerProviderConnection'>,
  ) {}

  async start(): Promise<void> {
    const { subscriptions } = this.extensionContext;
    configuration.onDidChangeConfiguration(
      event => {
        if (event.affectsConfiguration(`velkor.${CONFIGURATION_REMOTE_ENABLED_KEY}`)) void this.#run();
      },
      undefined,
      subscriptions,
    );
    subscriptions.push({ dispose: () => this.stop() });
    await this.#run();
  }

  stop(): void {
    this.#isStopped = true;
    clearTimeout(this.#timer);
    this.#cleanupConnections([...this.#connections.keys()]);
  }

  hasConnections(): boolean {
    return this.#connections.size > 0;
  }

  /** One cycle follows the other. */
  #run(): Promise<void> {
    this.#cycles = this.#cycles.then(() => this.#monitorRemoteConnections());
    return this.#cycles;
  }

  async #monitorRemoteConnections(): Promise<void> {
    if (this.#isStopped) return;
    clearTimeout(this.#timer);
    if (!configuration.getConfiguration('velkor').get(CONFIGURATION_REMOTE_ENABLED_KEY, false)) {
      this.#cleanupConnections([...this.#connections.keys()]);
      return;
    }
    await this.#try('Error monitoring remote velkor system connections', () =>
      this.#refreshRemoteConnections(),
    );
    if (!this.#isStopped) this.#timer = setTimeout(() => void this.#run(), PERIOD);
  }

  async #refreshRemoteConnections(): Promise<void> {
    const listed = await grabRemoteConnections();
    // A name may lead to another host by now.
    const isListed = ({ Name, URI, Identity }: ConnectionListFormatJson): boolean =>
      listed.some(other => other.Name === Name && other.URI === URI && other.Identity === Identity);
    const outdated = [...this.#connections].filter(([, connection]) => !isListed(connection.listed));
    this.#cleanupConnections(outdated.map(([name]) => name));
    const added = listed.filter(({ Name }) => !this.#connections.has(Name));
    await Promise.all(
      added.map(connection =>
        this.#try(`Failed to register remote Velkor connection ${connection.Name}`, () =>
          this.#register(connection),
        ),
      ),
    );
  }

  async #register(connection: ConnectionListFormatJson): Promise<void> {
    const name = connection.Name;
    const localPath = getLocalPath(name);
    const sshTunnel = createTunnel(connection, localPath);
    sshTunnel.connect();
    try {
      await delay(PATIENCE);
      if (this.#isStopped) throw new Error('The extension has stopped');
      const connectionDisposable = this.provider.registerContainerProviderConnection({
        name,
        type: 'velkor',
        status: () => sshTunnel.status(),
        get error() {
          return sshTunnel.error;
        },
        endpoint: { socketPath: localPath },
      });
      this.#connections.set(name, { listed: connection, sshTunnel, connectionDisposable });
    } catch (error: unknown) {
      sshTunnel.disconnect();
      throw error;
    }
  }

  #cleanupConnections(names: string[]): void {
    for (const name of names) {
      const connection = this.#connections.get(name);
      connection?.sshTunnel.disconnect();
      this.#connections.delete(name);
      connection?.connectionDisposable.dispose();
    }
  }

  /** What fails is tried again in the next cycle. The same failure is logged once. */
  async #try(failure: string, work: () => Promise<void>): Promise<void> {
    try {
      await work();
      this.#failures.delete(failure);
    } catch (error: unknown) {
      if (this.#isStopped || this.#failures.get(failure) === String(error)) return;
      this.#failures.set(failure, String(error));
      console.warn(failure, error);
    }
  }
}

async function grabRemoteConnections(): Promise<ConnectionListFormatJson[]> {
  const { stdout } = await queryVelkor(['system', 'connection', 'list', '--format', 'json']);
  const connections: ConnectionListFormatJson[] = JSON.parse(stdout);
  return connections.filter(({ IsMachine, URI }) => !IsMachine && URI.startsWith('ssh:'));
}

/** Waits for nothing, so that the connections appear in the order of the list. */
function createTunnel({ URI, Identity }: ConnectionListFormatJson, localPath: string): VelkorRemoteSshTunnel {
  const { hostname, port, username, pathname } = new URL(URI);
  return new VelkorRemoteSshTunnel({
    // An address of the sixth version stands in brackets there.
    host: hostname.replace(/^\[(.*)\]$/, '$1'),
    port: Number(port || 22),
    username: decodeURIComponent(username),
    privateKey: Identity ? readFileSync(Identity, 'utf-8') : undefined,
    agent: process.env.SSH_AUTH_SOCK || (env.isWindows ? WINDOWS_AGENT : undefined),
    knownHostsPath: join(homedir(), '.ssh', 'known_hosts'),
    remotePath: decodeURIComponent(pathname),
    localPath,
  });
}

/**
 * Docker contexts lead there also when the application doesn't run, so no other user may be able to listen in its place. Windows
 * has no folders for pipes that would be the user's own: there the name is a new one each time, which nobody can guess.
 */
function getLocalPath(name: string): string {
  const file = `velkor-remote-${name.replace(/[/\\]/g, encodeURIComponent)}`;
  if (env.isWindows) return `\\\\.\\pipe\\${file}-${randomBytes(16).toString('hex')}`;
  const folder = join(homedir(), '.velkor');
  const path = join(folder, `${file}.sock`);
  if (Buffer.byteLength(path) <= LONGEST_SOCKET_PATH) return path;
  return join(folder, `${createHash('sha256').update(name).digest('hex').slice(0, 16)}.sock`);
}
