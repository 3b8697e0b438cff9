import { promisify } from 'node:util';
import type { Client, ClientChannel } from 'ssh2';
import type { KnownHosts } from './KnownHosts.ts';

export interface SshLogin {
  host: string;
  port: number;
  username: string;
  privateKey?: string | Buffer;
  /** The socket of the agent that has the keys. With a private key it is asked only for one that has a passphrase. */
  agent?: string;
  /** The keys by which the host is known, or `any` for one that nobody else can pose as. */
  hostKeys: KnownHosts | 'any';
}

/** Notices within half a minute that the other side is gone. */
const KEEP_ALIVE = { keepaliveInterval: 10_000, keepaliveCountMax: 3 };

const CHANNEL_TIME_LIMIT = 20_000;

/** A connection to an SSH server on which the user has logged in. */
export class SshSession {
  /** Resolves when the connection is over, with the error that ended it if there was one. */
  readonly ended: Promise<Error | undefined>;

  private constructor(private readonly client: Client) {
    this.ended = new Promise(resolve => {
      client.on('error', resolve);
      client.on('close', () => resolve(undefined));
    });
  }

  /** The signal ends the session, too. */
  static async open(
    { hostKeys, privateKey, agent, ...login }: SshLogin,
    signal: AbortSignal,
  ): Promise<SshSession> {
    // Slow to load, and few ever need it.
    const { Client, utils } = await import('ssh2');
    signal.throwIfAborted();
    const client = new Client();
    const abort = (): void => void client.destroy();
    signal.addEventListener('abort', abort);
    client.on('close', () => signal.removeEventListener('abort', abort));

    const { host, port } = login;
    let refusal: unknown;
    let agentError: Error | undefined;
    const hostVerifier = (key: Buffer): boolean => {
      try {
        if (hostKeys !== 'any') hostKeys.verify(host, port, key);
        return true;
      } catch (error: unknown) {
        refusal = error;
        return false;
      }
    };
    const isLocked = privateKey !== undefined && hasPassphrase(utils.parseKey(privateKey));
    const keys = privateKey === undefined || isLocked ? { agent } : { privateKey };
    const algorithms = hostKeys === 'any' ? {} : { serverHostKey: hostKeys.getAlgorithms(host, port) };
    await new Promise<void>((resolve, reject) => {
      client.on('ready', resolve);
      client.on('error', error => {
        if (error.level === 'agent') {
          // The client goes on with the agent's next key. Without one it fails once more, and says less of why.
          agentError ??= error;
          return;
        }
        const reason = (error.level === 'client-authentication' && agentError) || error;
        reject(refusal ?? (isLocked ? explainLockedKey(reason, agent) : reason));
      });
      client.on('close', () => reject(new Error(`${host} has closed the connection`)));
      // Servers other than OpenSSH know its extensions, too.
      client.connect({ ...KEEP_ALIVE, ...login, ...keys, strictVendor: false, algorithms, hostVerifier });
    });
    return new SshSession(client);
  }

  /** Connects to a Unix socket on the server. */
  connectTo(socketPath: string): Promise<ClientChannel> {
    return this.#await(promisify(this.client.openssh_forwardOutStreamLocal.bind(this.client))(socketPath));
  }

  openShell(): Promise<ClientChannel> {
    const { promise, resolve, reject } = Promise.withResolvers<ClientChannel>();
    this.client.shell((error, channel) => (error ? reject(error) : resolve(channel)));
    return this.#await(promise);
  }

  /** A server that doesn't do what it is asked is as good as gone, though it may still send signs of life. */
  async #await(channel: Promise<ClientChannel>): Promise<ClientChannel> {
    const timer = setTimeout(() => this.close(), CHANNEL_TIME_LIMIT);
    try {
      return await channel;
    } finally {
      clearTimeout(timer);
    }
  }

  close(): void {
    this.client.destroy();
  }
}

function hasPassphrase(parsed: unknown): boolean {
  return parsed instanceof Error && parsed.message.includes('passphrase');
}

function explainLockedKey(error: Error & { level?: string }, agent: string | undefined): Error {
  // Its address may be known while it doesn't run.
  const isAgentOff = error.message === 'Failed to connect to agent';
  if (error.level !== 'client-authentication' && !isAgentOff) return error;
  const advice =
    agent && !isAgentOff
      ? 'Add it to your SSH agent with ssh-add'
      : 'Start an SSH agent, add the key to it with ssh-add, and start the application again';
  return new Error(`The key has a passphrase, for which an SSH agent is needed. ${advice}`, { cause: error });
}
