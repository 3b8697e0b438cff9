import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { getFreePort } from '../../packages/main/src/ports/freePorts.ts';
import { findBrowser } from '../../packages/shell/src/browser/findBrowser.mjs';
import { nodeArguments, nodeEnvironment } from '../ApplicationProcess.mjs';
import { buildChanged } from '../build.mjs';
import { root } from '../setup.mjs';
import { median } from './median.mjs';
import { memoryOfAll, residentMemory } from './processMemory.mjs';

/** Where another application listens already, that one would be measured. */
const PORT = await getFreePort(9377);
const RUNS = 5;

/** The time from the program's start to its first screen, beside that of the same browser with an empty page. */
export async function benchStart() {
  await buildChanged();
  const program = [];
  const empty = [];
  for (let run = 0; run < RUNS; run++) {
    const started = await measure(
      process.execPath,
      folder => ({
        args: [...nodeArguments, join(root, 'dist', 'main', 'index.js'), `--remote-debugging-port=${PORT}`],
        env: { ...process.env, ...nodeEnvironment, VELKOR_DESKTOP_HOME_DIR: folder },
      }),
      () => performance.getEntriesByName('application-shown')[0]?.startTime,
    );
    program.push(started);
    const page = await measure(
      findBrowser(),
      folder => ({
        args: [
          '--app=data:text/html,<p>Empty</p>',
          `--remote-debugging-port=${PORT}`,
          `--user-data-dir=${folder}`,
          '--no-first-run',
          '--disable-background-networking',
          '--disable-component-update',
          ...(process.env.DISPLAY ? [] : ['--headless=new']),
          ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
        ],
      }),
      () => performance.getEntriesByName('first-contentful-paint')[0]?.startTime,
    );
    empty.push(page);
  }
  // In some runs an extension is just asking a program for its version, which then counts, too.
  const medianOf = (runs, name) => median(runs.map(run => run[name]));
  const [first, blank] = [medianOf(program, 'time'), medianOf(empty, 'time')];
  const memory = medianOf(program, 'memory');
  const [allMemory, emptyMemory] = [medianOf(program, 'allMemory'), medianOf(empty, 'allMemory')];
  return [
    { name: 'start to the first screen', value: first, unit: 'ms' },
    { name: 'the same browser with an empty page', value: blank, unit: 'ms' },
    { name: 'difference', value: first - blank, unit: 'ms', aim: 'at most 250 ms' },
    { name: 'memory of the main process', value: memory, unit: 'MB', aim: 'under 130 MB' },
    // Most of both are files of the browser, which count half when another browser runs beside it.
    { name: 'memory of all processes, with the browser', value: allMemory, unit: 'MB' },
    { name: 'memory of the same browser with an empty page', value: emptyMemory, unit: 'MB' },
    { name: 'difference', value: allMemory - emptyMemory, unit: 'MB', aim: 'at most 110 MB' },
  ];
}

/** Starts a program, and waits until its page says how long after its own start it showed something. */
async function measure(command, options, shownAfter) {
  const folder = mkdtempSync(join(tmpdir(), 'velkor-bench-'));
  const { args, env } = options(folder);
  const start = Date.now();
  const child = spawn(command, args, { env, stdio: 'ignore' });
  try {
    const browser = await connect();
    const page = await until(() => browser.contexts()[0]?.pages()[0]);
    // A question fails while the window's first, empty page gives way to the application's.
    const ask = question => page.evaluate(question).catch(() => undefined);
    const shown = await until(() => ask(shownAfter));
    const time = (await ask(() => performance.timeOrigin)) + shown - start;
    return { time, memory: residentMemory(child.pid), allMemory: memoryOfAll(child.pid) };
  } finally {
    child.kill();
    await new Promise(resolve => child.once('exit', resolve));
    rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
  }
}

const connect = () => until(() => chromium.connectOverCDP(`http://127.0.0.1:${PORT}`).catch(() => undefined));

async function until(ask) {
  for (let attempt = 0; attempt < 400; attempt++) {
    const answer = await ask();
    if (answer) return answer;
    await new Promise(resolve => setTimeout(resolve, 25));
  }
  throw new Error('The program showed nothing within 10 seconds');
}
