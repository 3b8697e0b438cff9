import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { globSync, openSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, rm } from 'node:fs/promises';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';

const START_TIMEOUT = 30_000;

/**
 * A real Docker engine that nothing else on the machine notices: its files are in a temporary folder, its processes and
 * networks in namespaces of their own, which end with it, however the tests end. Needs Linux, root and `dockerd`.
 */
export class DockerEngine {
  readonly socketPath: string;
  readonly #folder: string;
  #process: ChildProcess | undefined;
  readonly #forwards: ChildProcess[] = [];

  private constructor(folder: string) {
    this.#folder = folder;
    this.socketPath = join(folder, 'docker.sock');
  }

  static async create(): Promise<DockerEngine> {
    return new DockerEngine(await mkdtemp(join(tmpdir(), 'velkor-docker-')));
  }

  /** Also starts an engine again that was killed; it still has its images and containers. */
  async start(): Promise<void> {
    const run = join(this.#folder, 'run');
    const log = join(this.#folder, 'log');
    await rm(run, { recursive: true, force: true });
    await mkdir(run);
    const engine = [
      'dockerd',
      `--host=unix://${this.socketPath}`,
      `--data-root=${join(this.#folder, 'data')}`,
      `--exec-root=${run}`,
      `--pidfile=${join(run, 'pid')}`,
      `--cgroup-parent=${basename(this.#folder)}`,
      '--storage-driver=overlay2',
      // The network namespace holds nothing that would have to be kept apart.
      '--iptables=false',
      '--ip6tables=false',
    ];
    const output = openSync(log, 'a');
    const child = spawn(
      'setpriv',
      [
        ...[
          '--pdeathsig=KILL',
          'unshare',
          '--net',
          '--mount',
          '--pid',
          '--fork',
          '--kill-child',
          '--mount-proc',
        ],
        ...['sh', '-c', 'ip link set lo up && exec "$@"', 'sh', ...engine],
      ],
      { stdio: ['ignore', output, output] },
    );
    this.#process = child;
    const deadline = Date.now() + START_TIMEOUT;
    while (!(await this.#answers())) {
      if (child.exitCode !== null || child.signalCode !== null || Date.now() > deadline) {
        await this.kill();
        const lines = (await readFile(log, 'utf-8')).trimEnd().split('\n').slice(-5);
        throw new Error(`The tests' Docker engine didn't start:\n${lines.join('\n')}`);
      }
      await sleep(20);
    }
  }

  /** Ends the engine and its containers at once, as a power failure would. */
  async kill(): Promise<void> {
    const child = this.#process;
    this.#process = undefined;
    if (!child || child.exitCode !== null || child.signalCode !== null) return;
    const exit = once(child, 'exit');
    await this.#signal(child, 'SIGKILL');
    await exit;
  }

  /** From now on the engine takes requests, and answers none. */
  async freeze(): Promise<void> {
    if (this.#process) await this.#signal(this.#process, 'SIGSTOP');
  }

  async unfreeze(): Promise<void> {
    if (this.#process) await this.#signal(this.#process, 'SIGCONT');
  }

  /** Lets this machine reach a port that a container publishes, until the engine is disposed. Needs `socat`. */
  async forwardPort(port: number): Promise<void> {
    if (!this.#process) throw new Error('The engine does not run');
    const [pid] = await findChildren(this.#process);
    const socket = join(this.#folder, `port-${port}.sock`);
    const forwards = [
      [
        'nsenter',
        `--net=/proc/${pid}/ns/net`,
        'socat',
        `UNIX-LISTEN:${socket},fork`,
        `TCP:127.0.0.1:${port}`,
      ],
      ['socat', `TCP-LISTEN:${port},bind=127.0.0.1,reuseaddr,fork`, `UNIX-CLIENT:${socket}`],
    ];
    for (const forward of forwards) {
      this.#forwards.push(spawn('setpriv', ['--pdeathsig=KILL', ...forward], { stdio: 'ignore' }));
    }
  }

  async #signal(child: ChildProcess, signal: NodeJS.Signals): Promise<void> {
    for (const pid of await findChildren(child)) process.kill(pid, signal);
  }

  /** Ends the engine and removes all that it had. */
  async dispose(): Promise<void> {
    for (const forward of this.#forwards) forward.kill();
    await this.kill();
    // Only its own: those of other engines come and go meanwhile.
    const groups = globSync(`/sys/fs/cgroup/{,*/}${basename(this.#folder)}`);
    if (groups.length > 0) {
      await promisify(execFile)('find', [...groups, '-depth', '-type', 'd', '-delete']);
    }
    await rm(this.#folder, { recursive: true, force: true, maxRetries: 5 });
  }

  /** Runs a command of the `docker` program on this engine and answers what it printed. */
  async docker(...args: string[]): Promise<string> {
    const { stdout } = await promisify(execFile)('docker', ['--host', `unix://${this.socketPath}`, ...args]);
    return stdout.trim();
  }

  #answers(): Promise<boolean> {
    return new Promise(resolve => {
      const ping = request({ socketPath: this.socketPath, path: '/_ping', agent: false }, response => {
        response.resume();
        resolve(response.statusCode === 200);
      });
      ping.on('error', () => resolve(false));
      ping.end();
    });
  }
}

/** `unshare` waits for the first process of the namespace, and that one's end for all others'. */
async function findChildren({ pid }: ChildProcess): Promise<number[]> {
  const children = await readFile(`/proc/${pid}/task/${pid}/children`, 'utf-8');
  return children.split(' ').filter(Boolean).map(Number);
}
