/*
 * Compares what a container engine answers by itself with what the application's page gets from
 * it. The application runs on Node.js with a home folder of its own, and its page is driven
 * through the remote debugging port. A thousand containers are created while the page is opening;
 * then list, search and logs are measured one after another. The containers with logs come last,
 * so the list is timed with the thousand alone. At the end the application has to exit before its
 * engine and its folder go.
 */
import { execFileSync, spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { getFreePort } from '../../packages/main/src/ports/freePorts.ts';
import { startDockerEngine } from '../../packages/testing/src/startDockerEngine.ts';
import { buildChanged } from '../build.mjs';
import { root } from '../setup.mjs';
import { measureSearch } from './measureSearch.mjs';
import { median } from './median.mjs';
import { residentMemory } from './processMemory.mjs';

/** Where another application listens already, that one would be measured. */
const PORT = await getFreePort(9378);
const CONTAINERS = 1000;
const RUNS = 15;
const LOG_SIZE = 100e6;
const LOG_LINE = 100;
const LOG_EXTENSION = join(import.meta.dirname, 'logExtension');

/** What stands between an engine and the application's page: the engine's own answer, beside what the page gets and when. */
export async function benchContainers() {
  await buildChanged();
  const engine = await startDockerEngine();
  const home = mkdtempSync(join(tmpdir(), 'velkor-bench-'));
  const application = startApplication(home, engine.socketPath);
  try {
    const ended = createContainers(engine);
    const page = await openPage();
    await ended;
    // At first nothing answers yet.
    const isThere = async count => (await window.listContainers().catch(() => [])).length >= count;
    // The function runs in the page, every 500 ms, and a list that fails counts as empty.
    await page.waitForFunction(isThere, CONTAINERS, {
      timeout: 60_000,
      polling: 500,
    });
    return [
      ...(await measureList(engine, page)),
      ...(await measureSearch(page, {
        list: 'Containers',
        row: 'container-0',
        text: 'container-42',
        openingAim: 'at most 150 ms',
        keyAim: 'at most 32 ms',
      })),
      ...(await measureLog(engine, page, application.pid)),
      ...(await measureLogEnd(engine, page)),
    ];
  } finally {
    application.kill();
    await new Promise(resolve => application.once('exit', resolve));
    await engine.dispose();
    rmSync(home, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
  }
}

/** The application finds the engine as it finds any: by a context of the user's. */
function startApplication(home, socketPath) {
  // `DOCKER_HOST` would win over the context, and `DOCKER_CONFIG` would send the new context to
  // another folder than the one in `home`.
  const { DOCKER_HOST: _, DOCKER_CONFIG: __, ...rest } = process.env;
  const folder = join(home, 'velkor-desktop');
  const env = { ...rest, HOME: home, VELKOR_DESKTOP_HOME_DIR: folder };
  // Its user has been welcomed before.
  mkdirSync(join(folder, 'configuration'), { recursive: true });
  writeFileSync(join(folder, 'configuration', 'settings.json'), '{"welcome.version":"initial"}');
  execFileSync('docker', ['context', 'create', 'bench', `--docker=host=unix://${socketPath}`], {
    env,
    stdio: 'ignore',
  });
  const main = join(root, 'dist', 'main', 'index.js');
  const options = [`--remote-debugging-port=${PORT}`, '--extension-folder', LOG_EXTENSION];
  return spawn(process.execPath, [main, ...options], { env, stdio: 'ignore' });
}

async function openPage() {
  for (;;) {
    try {
      const browser = await chromium.connectOverCDP(`http://127.0.0.1:${PORT}`);
      const page = browser.contexts()[0]?.pages()[0];
      // No page yet gives `undefined`, and a page without `listContainers` gives false: either way
      // the connection is closed and made anew after 100 ms.
      if (await page?.evaluate(() => 'listContainers' in window)) return page;
      await browser.close();
    } catch {
      // The browser isn't there yet, or its page still loads.
    }
    await new Promise(resolve => setTimeout(resolve, 100));
  }
}

/**
 * Sends one request over the engine's socket and resolves with the parsed answer, or with `null`
 * for an empty one. Without `body` nothing is sent along.
 */
function ask(engine, method, path, body) {
  return new Promise((resolve, reject) => {
    const message = request({
      ...{ socketPath: engine.socketPath, method, path, agent: false },
      headers: { 'Content-Type': 'application/json' },
    });
    message.on('error', reject);
    message.on('response', response => {
      const chunks = [];
      response.on('data', chunk => chunks.push(chunk));
      // Joined before decoding, since a character can be split between two chunks.
      response.on('end', () => resolve(JSON.parse(Buffer.concat(chunks).toString() || 'null')));
    });
    message.end(body && JSON.stringify(body));
  });
}

async function createContainers(engine) {
  for (let index = 0; index < CONTAINERS; index++) {
    // Ten containers share a project: 42, 142 and so on up to 942 are in `project-42`.
    await ask(engine, 'POST', `/containers/create?name=container-${index}`, {
      Image: 'busybox',
      Cmd: ['sleep', '1000'],
      Labels: { 'com.docker.compose.project': `project-${index % 100}`, 'com.docker.compose.service': 'web' },
    });
  }
}

async function measureList(engine, page) {
  const [own, merged] = [[], []];
  for (let run = 0; run < RUNS; run++) {
    const start = performance.now();
    // The thousand containers are created but not started, and without `all=true` the engine lists
    // only running ones.
    await ask(engine, 'GET', '/containers/json?all=true');
    own.push(performance.now() - start);
    merged.push(
      await page.evaluate(async () => {
        // Timed within the page, so that the way there and back through the debugging port doesn't
        // count.
        const start = performance.now();
        await window.listContainers();
        return performance.now() - start;
      }),
    );
  }
  const [answer, list] = [median(own), median(merged)];
  return [
    { name: `the engine's own list of ${CONTAINERS} containers`, value: answer, unit: 'ms' },
    { name: 'the merged list in the page', value: list, unit: 'ms' },
    { name: 'merged to own', value: list / answer, unit: 'times', aim: 'at most 1.5' },
  ];
}

/** The user wants to see what a container has done last, however much that was before. */
async function measureLogEnd(engine, page) {
  // `yes` adds a newline to the 99 letters, which makes the 100 bytes of `LOG_LINE`, and a million
  // such lines. The words to look for come after them.
  const command = `yes ${'x'.repeat(LOG_LINE - 1)} | head -c ${LOG_SIZE}; echo the end`;
  const name = 'long-log';
  await engine.docker('run', '--detach', '--name', name, 'busybox', 'sh', '-c', command);
  // Once the container has exited, its log is complete and no longer grows during the measurement.
  await engine.docker('wait', name);
  await page.getByPlaceholder('Search').fill(name);
  const row = page.getByText(name, { exact: true });
  await row.waitFor();
  const start = performance.now();
  await row.click();
  // Looks at the rows that the terminal has put into the document, so it isn't enough that the
  // text has reached the page.
  await page.waitForFunction(() =>
    [...document.querySelectorAll('.xterm-rows > div')].some(line => line.textContent.includes('the end')),
  );
  const value = performance.now() - start;
  return [
    {
      name: `until the end of a log of ${LOG_SIZE / 1e6} MB is shown`,
      value,
      unit: 'ms',
      aim: 'under 500 ms',
    },
  ];
}

async function measureLog(engine, page, pid) {
  const command = `yes ${'x'.repeat(LOG_LINE - 1)} | head -c ${LOG_SIZE}`;
  const id = await engine.docker('run', '--detach', 'busybox', 'sh', '-c', command);
  await engine.docker('wait', id);
  const seconds = async read => {
    const start = performance.now();
    await read();
    return (performance.now() - start) / 1000;
  };
  // Reads the log straight from the socket and throws it away: the speed that the extension's is
  // held against.
  const own = await seconds(
    () =>
      new Promise(resolve => {
        const path = `/containers/${id}/logs?stdout=true&stderr=true`;
        const message = request({ socketPath: engine.socketPath, path, agent: false });
        // Without a `data` listener the stream wouldn't flow, and `end` would never come.
        message.on('response', response => response.on('data', () => {}).on('end', resolve));
        message.end();
      }),
  );
  let memory = 0;
  const before = residentMemory(pid);
  const watch = setInterval(() => {
    // Keeps the highest sample, as memory may be given back before the log ends.
    memory = Math.max(memory, residentMemory(pid));
  }, 100);
  const inExtension = await seconds(() =>
    page.evaluate(async containerId => {
      // The command takes the engine's id, too, which the page's list holds beside the
      // container's. Looking it up is part of the measured time.
      const { engineId } = (await window.listContainers()).find(({ Id }) => Id === containerId);
      await window.executeCommand('bench.readLog', engineId, containerId);
    }, id),
  );
  clearInterval(watch);
  // 100 MB read in half a second make 200 MB/s.
  const megabytes = LOG_SIZE / 1e6;
  return [
    { name: `the engine's own speed with a log of ${megabytes} MB`, value: megabytes / own, unit: 'MB/s' },
    {
      name: 'the speed with which an extension gets it',
      value: megabytes / inExtension,
      unit: 'MB/s',
      aim: 'the same',
    },
    {
      name: 'what the log adds to the memory of the main process',
      value: memory - before,
      unit: 'MB',
      aim: 'under 50',
    },
  ];
}
