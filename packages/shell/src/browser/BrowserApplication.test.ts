import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { findBrowser } from './findBrowser.mjs';

let folder: string;
const started: ChildProcess[] = [];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'velkor-application-'));
  writeFileSync(join(folder, 'package.json'), '{"name": "test", "version": "1.0.0"}');
  writeFileSync(join(folder, 'index.html'), '<p>Hello</p>');
});

afterEach(async () => {
  for (const child of started.splice(0)) child.kill('SIGKILL');
  await vi.waitFor(() => expect(browsers()).toEqual([]), { timeout: 50_000 });
  rmSync(folder, { recursive: true });
});

function start(...args: string[]) {
  const program = join(import.meta.dirname, '..', 'fixtures', 'application.ts');
  const child = spawn(process.execPath, [program, folder, ...args], {
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, PATH: `${folder}:${process.env.PATH}` },
  });
  started.push(child);
  const ended = once(child, 'exit');
  const lines: string[] = [];
  createInterface({ input: child.stdout }).on('line', line => lines.push(line));
  return {
    child,
    ended,
    lines,
    until: (line: string) => vi.waitFor(() => expect(lines).toContain(line), { timeout: 50_000 }),
  };
}

/** The processes of the browser that have the folder on their command line, each with what it serves the first one for. */
function browserProcesses(): { pid: number; type?: string }[] {
  return readdirSync('/proc')
    .filter(pid => /^\d+$/.test(pid))
    .flatMap(pid => {
      try {
        const command = readFileSync(`/proc/${pid}/cmdline`, 'utf-8');
        if (!command.includes(`--user-data-dir=${folder}`)) return [];
        return { pid: Number(pid), type: /--type=(\w+)/.exec(command)?.[1] };
      } catch {
        return [];
      }
    });
}

const browsers = (): number[] => browserProcesses().map(({ pid }) => pid);

/** The one on which the others hang. */
function mainBrowser(): number {
  const main = browserProcesses().find(({ type }) => !type);
  if (!main) throw new Error('No browser runs');
  return main.pid;
}

test.runIf(process.platform === 'linux')(
  'a second start is told to the first, which ends in order when asked to',
  async () => {
    const first = start();
    await first.until('ready');
    const second = start('--minimize');
    await second.until('refused');
    expect(await second.ended).toEqual([0, null]);
    await first.until(`second start [ '--minimize' ]`);

    first.child.kill('SIGTERM');
    await first.until('held');
    first.child.kill('SIGTERM');
    expect(await first.ended).toEqual([0, null]);
    expect(first.lines.slice(-2)).toEqual(['held', 'will quit']);
    expect(browsers()).toEqual([]);
  },
);

test.runIf(process.platform === 'linux')(
  'when the application is killed, its browser ends, and the next start opens its window',
  async () => {
    const killed = start();
    await killed.until('ready');
    expect(browsers()).not.toEqual([]);
    killed.child.kill('SIGKILL');
    await killed.ended;

    const next = start();
    await next.until('ready');
  },
);

test.runIf(process.platform === 'linux')(
  'a browser that lives on after its application was killed is ended by the next start',
  async () => {
    const killed = start();
    await killed.until('ready');
    // The first of its processes, on which the others hang.
    process.kill(mainBrowser(), 'SIGSTOP');
    killed.child.kill('SIGKILL');
    await killed.ended;

    const next = start();
    await next.until('ready');
  },
);

test.runIf(process.platform === 'linux')(
  'when another browser has taken its folder at the last moment, it tries again',
  async () => {
    const browser = `#!/bin/sh
      if mkdir ${folder}/refused; then exit 21; fi
      exec ${findBrowser()} "$@"`;
    writeFileSync(join(folder, 'chromium'), browser, { mode: 0o755 });
    const application = start();
    await application.until('ready');
  },
);

test.runIf(process.platform === 'linux')(
  'a browser that fails is started again, once; the second time the application ends with a failure',
  async () => {
    const application = start();
    await application.until('ready');
    for (const times of [1, 2]) {
      const loads = () => application.lines.filter(line => line === 'loaded');
      await vi.waitFor(() => expect(loads()).toHaveLength(times));
      process.kill(mainBrowser(), 'SIGKILL');
    }
    expect(await application.ended).toEqual([1, null]);
    expect(application.lines).toContain('will quit');
  },
);
