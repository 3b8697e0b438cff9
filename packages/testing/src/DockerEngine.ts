import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { globSync, openSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';

const START_TIMEOUT = 30_000;

const isRoot = process.getuid?.() === 0;
/** Who isn't root becomes root of a namespace, in which nobody else exists. */
const asRoot = isRoot ? [] : ['--user', '--map-root-user'];

/** The engine neither reads nor changes what the machine's own one has there. */
const PREPARE = `
mount -t tmpfs run /run && { [ ! -d /etc/docker ] || mount -t tmpfs docker /etc/docker; } &&
ip link set lo up && exec "$@"`;

/**
 * Terminals would be given to a group that doesn't exist in the namespace. Containers are paused by a signal, since only root
 * may freeze them.
 */
const RUNTIME = `#!/bin/sh
for word; do
  shift
  [ "$option" = --bundle ] && sed -i 's/,"gid=5"//' "$word/config.json"
  option=$word
  case $word in
    pause) word=kill signal=STOP ;;
    resume) word=kill signal=CONT ;;
  esac
  set -- "$@" "$word"
done
PATH=\${PATH#*:} exec runc "$@" $signal
`;

/**
 * A real Docker engine that nothing else on the machine notices: its files are in a temporary folder, its processes and
 * networks in namespaces of their own, which end with it, however the tests end. Needs Linux and `dockerd`.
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
    await remove(run);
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
    // Debian has `dockerd` where an ordinary user's shell doesn't look.
    const path = [`${process.env.PATH}:/usr/sbin`];
    if (!isRoot) {
      // Builds look for it there.
      const programs = join(this.#folder, 'programs');
      await mkdir(programs, { recursive: true });
      await writeFile(join(programs, 'runc'), RUNTIME, { mode: 0o700 });
      path.unshift(programs);
      engine.push('--rootless', '--group=root');
    }
    const output = openSync(log, 'a');
    const child = spawn(
      'setpriv',
      [
        ...[
          '--pdeathsig=KILL',
          'unshare',
          ...asRoot,
          '--net',
          '--mount',
          '--pid',
          '--fork',
          '--kill-child',
          '--mount-proc',
        ],
        ...['sh', '-c', PREPARE, 'sh', ...engine],
      ],
      {
        stdio: ['ignore', output, output],
        env: { ...process.env, PATH: path.join(':'), XDG_RUNTIME_DIR: this.#folder },
      },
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
    if (!this.#process) return;
    await this.#signal(this.#process, 'SIGSTOP');
    // On a busy machine it goes on for a moment.
    for (const pid of await findChildren(this.#process)) while (!(await isStopped(pid))) await sleep(1);
  }

  async unfreeze(): Promise<void> {
    if (this.#process) await this.#signal(this.#process, 'SIGCONT');
  }

  /**
   * Lets this machine reach a port that a container publishes, or the engine one of this machine, until the engine is disposed.
   * Needs `socat`.
   */
  async forwardPort(port: number, { toEngine = false } = {}): Promise<void> {
    if (!this.#process) throw new Error('The engine does not run');
    const [pid] = await findChildren(this.#process);
    const socket = join(this.#folder, `port-${port}.sock`);
    const inside = [
      'nsenter',
      ...(isRoot ? [] : [`--user=/proc/${pid}/ns/user`, '--preserve-credentials']),
      `--net=/proc/${pid}/ns/net`,
    ];
    const [owner, user] = toEngine ? [[], inside] : [inside, []];
    const forwards = [
      [...owner, 'socat', `UNIX-LISTEN:${socket},fork`, `TCP:127.0.0.1:${port}`],
      [...user, 'socat', `TCP-LISTEN:${port},bind=127.0.0.1,reuseaddr,fork`, `UNIX-CLIENT:${socket}`],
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
    await remove(this.#folder);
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

async function remove(path: string): Promise<void> {
  // Some of the engine's folders are closed even to their owner.
  if (!isRoot) await promisify(execFile)('unshare', [...asRoot, 'rm', '-rf', path]);
  await rm(path, { recursive: true, force: true, maxRetries: 5 });
}

/** `unshare` waits for the first process of the namespace, and that one's end for all others'. */
async function findChildren({ pid }: ChildProcess): Promise<number[]> {
  const children = await readFile(`/proc/${pid}/task/${pid}/children`, 'utf-8');
  return children.split(' ').filter(Boolean).map(Number);
}

async function isStopped(pid: number): Promise<boolean> {
  return (await readFile(`/proc/${pid}/status`, 'utf-8')).includes('State:\tT');
}
