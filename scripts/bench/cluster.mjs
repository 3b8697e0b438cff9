/*
 * Measures how the application copes with a cluster of 5000 pods, which a worker thread serves. An
 * application without a cluster gives the baseline for the memory; a second one starts once the
 * worker has written the kubeconfig and told where it listens. The list is then timed in pairs,
 * once read directly and once until its first rows are drawn. Only after that do the pods begin to
 * change, so that changes and key presses are measured under load and the list is not.
 */
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { get } from 'node:https';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { Worker } from 'node:worker_threads';
import { RunningApplication } from '../../packages/testing/src/RunningApplication.ts';
import { measureKeys } from './measureKeys.mjs';
import { median } from './median.mjs';

const PODS = 5000;
const RUNS = 7;
const NAMESPACE = 'busy';

/** A cluster's many pods on the screen, beside what it takes to read and parse their list. */
export async function benchCluster() {
  await RunningApplication.build();
  const HOME = mkdtempSync(join(tmpdir(), 'velkor-bench-'));
  // Any free port, since another program may be looked into at the same time.
  const env = { HOME, NODE_OPTIONS: '--inspect-port=0' };
  const empty = await RunningApplication.create(env);
  try {
    await empty.start();
    // Taken before the kubeconfig exists, so this is what the application needs with no cluster at
    // all.
    const memoryOfEmpty = await settledMemory(empty);
    await empty.dispose();

    mkdirSync(join(HOME, '.kube'));
    const workerData = { kubeconfig: join(HOME, '.kube', 'config'), namespace: NAMESPACE, pods: PODS };
    const worker = new Worker(new URL('cluster/serve.mjs', import.meta.url), { workerData });
    const [cluster] = await once(worker, 'message');
    const application = await RunningApplication.create(env);
    try {
      const page = await application.start();
      await page.getByRole('link', { name: 'Kubernetes' }).click();
      await page.getByRole('navigation', { name: 'Kubernetes' }).getByRole('link', { name: 'Pods' }).click();
      // The header counts as a row: 5000 pods make an `aria-rowcount` of 5001.
      const allRows = page.locator(`[role="table"][aria-rowcount="${PODS + 1}"]`);
      await measureFirstRows(page);
      await allRows.waitFor();
      const memory = (await settledMemory(application)) - memoryOfEmpty;
      const [read, shown] = [[], []];
      for (let run = 0; run < RUNS; run++) {
        read.push(await measureList(cluster));
        shown.push(await measureFirstRows(page));
      }
      await allRows.waitFor();
      worker.postMessage('keep changing');
      const changes = [];
      for (let run = 0; run < RUNS; run++) changes.push(await measureChange(page, worker, run));
      const key = await measureKeys(page, 'pod-0042');
      const [own, first] = [median(read), median(shown)];
      return [
        { name: `reading and parsing the list of ${PODS} pods`, value: own, unit: 'ms' },
        { name: 'until the first ones are on the screen', value: first, unit: 'ms' },
        { name: 'screen to reading', value: first / own, unit: 'times', aim: 'at most 1.5' },
        {
          name: 'a change on the screen, while 50 pods a second change',
          value: Math.max(...changes),
          unit: 'ms',
          aim: 'under 500 ms',
        },
        key,
        {
          name: 'what the cluster adds to the heap of the main process',
          value: memory,
          unit: 'MB',
          aim: 'under 40 MB',
        },
      ];
    } finally {
      await application.dispose();
      await worker.terminate();
    }
  } finally {
    rmSync(HOME, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
  }
}

async function measureList({ url, token, certificate }) {
  const start = performance.now();
  const headers = { authorization: `Bearer ${token}` };
  // With `agent: false` each run opens a connection of its own, and none profits from an earlier
  // one.
  const request = get(`${url}/api/v1/namespaces/${NAMESPACE}/pods`, {
    ca: certificate,
    headers,
    agent: false,
  });
  const [response] = await once(request, 'response');
  JSON.parse(await text(response));
  return performance.now() - start;
}

/** From the choice of the namespace, about which nothing is known, to the frame that shows its first pods. */
async function measureFirstRows(page) {
  // Goes to a namespace without pods first, or the rows of the previous run would end the loop
  // below at once.
  await page.evaluate(() => window.kubernetesSetCurrentNamespace('default'));
  await page.getByText('No pods').waitFor();
  return page.evaluate(async namespace => {
    const start = performance.now();
    void window.kubernetesSetCurrentNamespace(namespace);
    while (!document.querySelector('[role="row"] button[title^="pod-"]'))
      await new Promise(requestAnimationFrame);
    // The frame's callback runs before the frame is painted and the timeout comes after it, so
    // that the painting is counted.
    await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  }, NAMESPACE);
}

async function measureChange(page, worker, run) {
  // The pods start as Running, so run 0 asks for Failed, run 1 for Running, and so on: the status
  // is new to the row each time.
  const phase = run % 2 ? 'Running' : 'Failed';
  // Not awaited yet, because the page must already be watching when the phase changes.
  const seen = page.evaluate(async status => {
    const row = '[role="row"][aria-label="pod-0000"]';
    while (!document.querySelector(`${row} [title="${status}"]`)) await new Promise(requestAnimationFrame);
    // `Date.now()` on both sides, since `performance.now()` counts from a different origin in the
    // page and in the worker.
    return Date.now();
  }, phase.toUpperCase());
  await new Promise(resolve => setTimeout(resolve, 700 + Math.random() * 200));
  worker.postMessage({ phase });
  const [changed] = await once(worker, 'message');
  return (await seen) - changed;
}

/** What the main process needs once the start is over, in megabytes: without what is only waiting to be collected. */
async function settledMemory(application) {
  await new Promise(resolve => setTimeout(resolve, 10_000));
  // This signal makes Node.js open its inspector, which prints its address to the output.
  application.signal('SIGUSR1');
  const address = /Debugger listening on (ws:\S+)/;
  while (!address.test(application.output)) await new Promise(resolve => setTimeout(resolve, 100));
  const socket = new WebSocket(address.exec(application.output)[1]);
  await once(socket, 'open');
  const ask = async method => {
    // There is one question at a time, so the next message is taken as its answer and the id can
    // stay 1.
    socket.send(JSON.stringify({ id: 1, method }));
    const [{ data }] = await once(socket, 'message');
    return JSON.parse(data).result;
  };
  await ask('HeapProfiler.collectGarbage');
  const { usedSize, backingStorageSize } = await ask('Runtime.getHeapUsage');
  socket.close();
  // The contents of buffers lie outside `usedSize`, so their storage is added.
  return (usedSize + backingStorageSize) / 1024 ** 2;
}
