/*
 * Runs the fixture application as a process of its own and judges it by the lines it prints, its
 * exit code and the browsers left running. Each test has a fresh folder, which holds the page and
 * is also the mark by which its browsers are found. Tests steer the application with messages and
 * signals, and strike its browser directly with `signalBrowser`. Afterwards, whatever still runs
 * is killed, and the folder goes only when no browser is left.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { globSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { browserProcesses, findMainBrowser } from '../testing/browserProcesses.ts';
import { findBrowser } from './findBrowser.mjs';

let folder: string;
const started: ChildProcess[] = [];

beforeEach(() => {
  // The "ë" matters: the last test needs a path outside ASCII.
  folder = mkdtempSync(join(tmpdir(), 'velkor-Zoë-'));
  writeFileSync(join(folder, 'package.json'), '{"name": "test", "version": "1.0.0"}');
  writeFileSync(join(folder, 'index.html'), '<p>Hello</p>');
});

afterEach(async () => {
  // `splice(0)` empties the list as it hands over the children, so the next test starts with none.
  for (const child of started.splice(0)) child.kill('SIGKILL');
  // The browsers get no signal here; they have to end as a result of the kill above. Removing the
  // folder earlier would pull it away from under them.
  await vi.waitFor(() => expect(browsers()).toEqual([]), { timeout: 50_000 });
  rmSync(folder, { recursive: true });
});

/**
 * The folder comes first in `PATH`, so a program that a test writes there wins over an installed
 * one. The environment is copied at this moment: variables must be set before the call.
 */
function start(...args: string[]) {
  const program = join(import.meta.dirname, '..', 'fixtures', 'application.ts');
  const child = spawn(process.execPath, [program, folder, ...args], {
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
    env: { ...process.env, PATH: `${folder}:${process.env.PATH}` },
  });
  started.push(child);
  // Listens from the start, so that an early exit isn't missed. It resolves to exit code and
  // signal: `[0, null]` is an end in order, `[null, 'SIGKILL']` a kill.
  const ended = once(child, 'exit');
  const lines: string[] = [];
  if (!child.stdout) throw new Error('The application has no output');
  createInterface({ input: child.stdout }).on('line', line => lines.push(line));
  return {
    child,
    ended,
    lines,
    // Looks through all lines so far, so a line printed before the call counts at once. To wait
    // for a repeated line, count it instead.
    until: (line: string) => vi.waitFor(() => expect(lines).toContain(line), { timeout: 50_000 }),
  };
}

const browsers = (): number[] => browserProcesses(folder).map(({ pid }) => pid);

/**
 * The default is looked up at each call, as a restarted browser has another pid; it also applies
 * when `undefined` is passed.
 */
function signalBrowser(signal: NodeJS.Signals, pid = findMainBrowser(folder)): void {
  if (!pid) throw new Error('No browser runs');
  process.kill(pid, signal);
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

    first.child.send('quit');
    await first.until('held');
    // The signal comes while the first request to quit is held, and has to end the application
    // nevertheless.
    first.child.kill('SIGTERM');
    expect(await first.ended).toEqual([0, null]);
    expect(first.lines.slice(-3)).toEqual(['held', 'Quitting after SIGTERM', 'will quit']);
    // Checked without waiting: the browser must be gone by the time the application has exited.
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
    // A stopped process can't notice that its pipe has closed, so this browser outlives the
    // application.
    signalBrowser('SIGSTOP');
    killed.child.kill('SIGKILL');
    await killed.ended;

    const next = start();
    await next.until('ready');
  },
);

test.runIf(process.platform === 'linux')(
  'when another browser has taken its folder at the last moment, or the browser or its page fails at once, it tries again',
  async () => {
    // The message by which a browser tells that a page is there; the script below sends it and
    // then fails.
    const opened = {
      method: 'Target.attachedToTarget',
      params: { sessionId: '1', targetInfo: { type: 'page', targetId: '1' } },
    };
    // `mkdir` succeeds only once per folder, so each failure happens once: the first start is
    // refused, the second announces a page and exits, the third becomes the real browser. `exec`
    // keeps the pid and the open pipes. Messages on the pipe end with a null byte, which `printf`
    // writes for `\0`.
    const browser = `#!/bin/sh
      if mkdir ${folder}/refused; then exit 21; fi
      if mkdir ${folder}/failed; then printf '%s\\0' '${JSON.stringify(opened)}' >&4; exit 1; fi
      exec ${findBrowser()} "$@"`;
    writeFileSync(join(folder, 'chromium'), browser, { mode: 0o755 });
    const application = start('--late-window');
    await application.until('started');
    signalBrowser('SIGKILL');
    await application.until('ready');
    application.child.send('quit');
    await application.ended;

    // Both marker folders exist by now, so the script goes straight to the real browser.
    const next = start('--late-window');
    await next.until('started');
    signalBrowser('SIGKILL', browserProcesses(folder).find(({ type }) => type === 'renderer')?.pid);
    await next.until('ready');
  },
);

test.runIf(process.platform === 'linux')(
  'a browser that fails takes its page along, which can be opened again, also while it still loads',
  async () => {
    // The endless script keeps the page from finishing, so the first kill surely strikes during
    // loading.
    writeFileSync(join(folder, 'index.html'), '<script>for (;;);</script>');
    const application = start();
    await application.until('loading');
    signalBrowser('SIGKILL');
    // Written after the kill, so that the page can finish when it is opened again.
    writeFileSync(join(folder, 'index.html'), '<p>Hello</p>');
    await application.until('ready');
    signalBrowser('SIGKILL');
    const loads = () => application.lines.filter(line => line === 'loaded');
    // The endless page never counts, so two loads mean one after each kill. Waiting for "ready"
    // would pass at once, as that line is there already.
    await vi.waitFor(() => expect(loads()).toHaveLength(2), { timeout: 50_000 });
  },
);

test
  .runIf(process.platform === 'linux')
  .each([{ LANG: 'none.UTF-8' }, { LANG: 'C.UTF-8', LC_TIME: 'none.UTF-8' }])(
  'in a folder such as "Zoë" no part of the browser fails for want of a locale (%j)',
  async locale => {
    // `LC_ALL` and `LC_CTYPE` would override the broken locale, so they are removed. With `HOME`
    // in the folder, crash reports land where the test can look for them.
    const environment = { HOME: folder, LC_ALL: undefined, LC_CTYPE: undefined, ...locale };
    for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
    onTestFinished(() => void vi.unstubAllEnvs());
    const application = start();
    await application.until('ready');
    application.child.send('quit');
    await application.ended;
    expect(globSync(`${folder}/.config/*/Crash Reports/pending/*`)).toEqual([]);
  },
);
