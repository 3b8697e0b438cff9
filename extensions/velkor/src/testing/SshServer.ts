import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { userInfo } from 'node:os';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { onTestFinished } from 'vitest';

const KEY_TYPES = ['ed25519', 'ecdsa'] as const;

const isRoot = process.getuid?.() === 0;
/**
 * The server gives each terminal to the group `tty`, and ends where it may not. An ordinary user's one gets to know no such
 * group.
 */
const HIDE_GROUP = `grep -v ^tty: /etc/group > "$0" && mount --bind "$0" /etc/group; exec "$@"`;

/** OpenSSH's server on this computer. The user who runs the test can log in with a key. */
export class SshServer {
  readonly host = '127.0.0.1';
  readonly username = userInfo().username;
  readonly identityPath: string;
  readonly #connections = new Set<ChildProcess>();
  /** Each connection gets a server of its own, as from `inetd`. */
  readonly #listener = createServer({ pauseOnConnect: true }, socket => {
    const command = ['/usr/sbin/sshd', '-i', '-f', join(this.folder, 'sshd_config')];
    const namespace = ['--user', '--map-current-user', '--keep-caps', '--mount'];
    const hideGroup = ['unshare', ...namespace, 'sh', '-c', HIDE_GROUP, join(this.folder, 'group')];
    const [program = '', ...args] = isRoot ? command : [...hideGroup, ...command];
    const connection = spawn(program, args, {
      stdio: [socket, socket, 'ignore'],
      // For an ordinary user, the server leaves a connection to a process of its own.
      detached: true,
    });
    this.#connections.add(connection);
    connection.on('close', () => this.#connections.delete(connection));
    socket.destroy();
  });

  private constructor(private readonly folder: string) {
    this.identityPath = join(folder, 'identity');
  }

  /** Runs until the test is over. */
  static async start(): Promise<SshServer> {
    const server = new SshServer(await createTemporaryFolder());
    const { folder, identityPath } = server;
    const createKey = (type: string, path: string): void => {
      execFileSync('ssh-keygen', ['-q', '-N', '', '-t', type, '-f', path]);
    };
    createKey('ed25519', identityPath);
    for (const type of KEY_TYPES) createKey(type, join(folder, type));
    const options = [
      ...KEY_TYPES.map(type => `HostKey ${join(folder, type)}`),
      `AuthorizedKeysFile ${identityPath}.pub`,
      'StrictModes no',
    ];
    await writeFile(join(folder, 'sshd_config'), options.join('\n'));
    // For a server of root's; the service of the package would make it.
    if (isRoot) await mkdir('/run/sshd', { recursive: true });
    await once(server.#listener.listen(0, server.host), 'listening');
    onTestFinished(() => {
      server.#listener.close();
      server.dropConnections();
    });
    return server;
  }

  get port(): number {
    const address = this.#listener.address();
    if (typeof address !== 'object' || !address) throw new Error('The SSH server has ended');
    return address.port;
  }

  dropConnections(): void {
    for (const { pid } of this.#connections) if (pid) process.kill(-pid, 'SIGKILL');
  }

  /** The line by which SSH clients know the server. */
  async getKnownHost(type: (typeof KEY_TYPES)[number] = 'ed25519'): Promise<string> {
    return `[${this.host}]:${this.port} ${await readFile(join(this.folder, `${type}.pub`), 'utf-8')}`;
  }
}
