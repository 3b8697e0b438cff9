/*
 * Starts a command under `chroot` in a folder that stands for a container's file system, filled
 * with `busybox` on first use. Without a terminal the child's pipes are used directly; with one,
 * `script` provides it and reports its path through an extra pipe, which `resize` needs for
 * `stty`. The caller gets the running process and doesn't wait for its end.
 */
import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { copyFile, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { PodContainer } from './PodContainer.ts';

const run = promisify(execFile);

const isRoot = process.getuid?.() === 0;
/** Who isn't root becomes root of a namespace. */
const asRoot = isRoot ? [] : ['unshare', '--user', '--map-root-user'];

export interface ContainerProcess {
  process: ChildProcess;
  hasTerminal: boolean;
  resize: (columns: number, rows: number) => Promise<void>;
}

/**
 * Runs a command among files of the container's own, which has the usual commands in `/bin`. Needs Linux and `busybox`.
 */
export async function runInContainer(
  folder: string,
  { pod: { metadata }, container }: PodContainer,
  command: string[],
  hasTerminal: boolean,
): Promise<ContainerProcess> {
  // Later commands in the same container find the files of earlier ones, since the folder depends
  // only on the pod's uid and the container's name.
  const root = join(folder, metadata.uid, container);
  await prepareFiles(root, metadata.name);
  const env = {
    ...process.env,
    HOME: '/',
    TERM: 'xterm',
    SHELL: '/bin/sh',
    PS1: `${metadata.name}/${container} $ `,
  };
  // `unshare` and `chroot` are still found through the host's PATH; `/bin/env` then sets the one
  // that is valid inside the new root.
  const inside = [...asRoot, 'chroot', root, '/bin/env', 'PATH=/bin', ...command];
  if (!hasTerminal) {
    // `setpriv` has the kernel kill the command when its parent dies, so that it isn't left
    // running.
    const child = spawn('setpriv', ['--pdeathsig=KILL', ...inside], { env });
    return { process: child, hasTerminal, resize: () => Promise.resolve() };
  }
  // `script` takes the command as one shell line, so each part is quoted: `it's` becomes
  // `'it'\''s'`.
  const quoted = inside.map(part => `'${part.replaceAll("'", `'\\''`)}'`).join(' ');
  // The shell writes its terminal's path to descriptor 3 and closes it, so the command doesn't
  // inherit the pipe, then gives way to the command.
  const line = `tty >&3; exec 3>&-; exec ${quoted}`;
  // `--return` passes on the command's exit code, and the recording goes to `/dev/null`.
  const script = [
    'script',
    '--quiet',
    '--flush',
    '--return',
    '--echo=always',
    '--command',
    line,
    '/dev/null',
  ];
  const stdio = ['pipe', 'pipe', 'pipe', 'pipe'] as const;
  const child = spawn('setpriv', ['--pdeathsig=KILL', ...script], { env, stdio: [...stdio] });
  const terminal = new Promise<string>(resolve => {
    child.stdio[3]?.once('data', (path: Buffer) => resolve(path.toString().trim()));
  });
  // Starting the chain with `terminal` holds back any resize until the path has arrived.
  let resized: Promise<unknown> = terminal;
  // One after the other: two at a time could each set one half.
  const resize = async (columns: number, rows: number): Promise<void> => {
    const change = resized.then(async () =>
      run('stty', ['-F', await terminal, 'cols', String(columns), 'rows', String(rows)]),
    );
    // The chain swallows a failure so that later resizes still run, while the caller sees it
    // through `change`.
    resized = change.catch(() => undefined);
    await change;
  };
  return { process: child, hasTerminal, resize };
}

async function prepareFiles(root: string, hostName: string): Promise<void> {
  // A recursive `mkdir` returns undefined if the folder already existed, which marks the files as
  // prepared.
  const isNew = await mkdir(join(root, 'bin'), { recursive: true });
  if (!isNew) return;
  await Promise.all(['dev', 'etc', 'tmp'].map(name => mkdir(join(root, name))));
  await writeFile(join(root, 'etc/hostname'), `${hostName}\n`);
  const { stdout: program } = await run('which', ['busybox']);
  // Only the program itself is copied, so it has to run without shared libraries. It must be in
  // place before the next step, which runs it inside the new root to link its commands, `env`
  // among them, into `/bin`.
  await copyFile(program.trim(), join(root, 'bin/busybox'));
  await run('env', [...asRoot, 'chroot', root, '/bin/busybox', '--install', '-s', '/bin']);
  const nothing = join(root, 'dev/null');
  // Devices are root's alone: for others a file takes what nobody wants to read.
  await (isRoot ? run('mknod', ['-m', '666', nothing, 'c', '1', '3']) : writeFile(nothing, ''));
}
