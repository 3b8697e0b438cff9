/*
 * Builds the page in the table folder, serves it and drives it in a browser to measure how quickly
 * a large table reacts. A script put into the page collects the time of each key press and click
 * in window.steps, and measureStep causes one such event and waits for its entry. On each fresh
 * page, measurePage goes through first paint, sorting, typing and scrolling, in this order.
 * benchTable then takes the median over the pages, finding each value by its key in MEASURES, so
 * these keys must match those of measurePage's result.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { svelte } from '@sveltejs/vite-plugin-svelte';
import tailwindcss from '@tailwindcss/vite';
import { compileAhead } from '@velkor-desktop/ui/build/compileAhead';
import { chromium } from 'playwright-core';
import { build, preview } from 'vite';
import { findBrowser } from '../../packages/shell/src/browser/findBrowser.mjs';
import { median } from './median.mjs';

const FRAME = 1000 / 60;
const LOADS = 5;

const MEASURES = [
  { key: 'firstPaint', name: 'first paint', unit: 'ms', aim: 100 },
  { key: 'sort', name: 'sorting', unit: 'ms', aim: 100 },
  { key: 'key', name: 'a key in the search field', unit: 'ms', aim: 100 },
  { key: 'lateFrames', name: 'late frames while scrolling', unit: '%', aim: 0 },
  { key: 'holes', name: 'frames with missing rows while scrolling', unit: 'frames', aim: 0 },
  { key: 'rows', name: 'rows in the page', unit: 'rows', aim: 60 },
];

/** Runs in the page: notes the time from each user event to the painted frame that shows its effect. */
function recordSteps() {
  window.steps = [];
  const record = event =>
    requestAnimationFrame(() => {
      // The message arrives when the frame has been painted.
      const { port1, port2 } = new MessageChannel();
      // The event's time stamp and performance.now() count from the same origin, so their
      // difference includes the time the event waited for its handlers.
      port1.onmessage = () => window.steps.push(performance.now() - event.timeStamp);
      port2.postMessage(undefined);
    });
  // Capturing on the window comes before the handlers of the elements, so none of them can keep
  // the event from being recorded.
  for (const type of ['keydown', 'click']) window.addEventListener(type, record, { capture: true });
}

/** Runs in the page: notes when each frame begins, and how many show a hole in the middle instead of rows. */
function recordFrames() {
  window.frames = [];
  window.holes = 0;
  const record = time => {
    window.frames.push(time);
    const middle = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
    if (middle?.matches('[role="rowgroup"] > * > [aria-hidden]')) window.holes += 1;
    requestAnimationFrame(record);
  };
  requestAnimationFrame(record);
}

/** How long the page takes from the event that `act` causes to the frame with its effect. */
async function measureStep(page, act) {
  // Read before the act: a quick step could otherwise be in the count already, and the wait below
  // would never end.
  const before = await page.evaluate(() => window.steps.length);
  await act();
  await page.waitForFunction(count => window.steps.length > count, before);
  return page.evaluate(() => window.steps.at(-1));
}

async function measurePage(page) {
  // Lets work left over from loading finish, so that it doesn't count towards the first paint.
  await page.evaluate(() => new Promise(done => requestIdleCallback(done)));
  const firstPaint = await measureStep(page, () => page.getByRole('button').click());

  const sorts = [];
  // Age and Name come twice in a row, so a second click on the same column is timed as well as a
  // change of column.
  for (const title of ['Age', 'Age', 'Port', 'Image', 'Name', 'Name']) {
    const header = page.getByRole('columnheader', { name: title, exact: true });
    sorts.push(await measureStep(page, () => header.click()));
  }

  await page.getByRole('textbox').focus();
  const keys = [];
  // Types three characters and deletes them again, which leaves the field as it was before the
  // scrolling.
  for (const key of ['-', '1', '2', 'Backspace', 'Backspace', 'Backspace']) {
    keys.push(await measureStep(page, () => page.keyboard.press(key)));
  }

  // Wheel events go to what lies under the pointer, so it has to be over the page's content first.
  await page.mouse.move(600, 500);
  // Starts only now, so that frames of the sorting and typing don't count as late ones.
  await page.evaluate(recordFrames);
  for (let turn = 0; turn < 60; turn += 1) {
    await page.mouse.wheel(0, 120);
    await page.waitForTimeout(FRAME);
  }
  const { frames, holes } = await page.evaluate(() => ({ frames: window.frames, holes: window.holes }));
  // A frame lasts 16.7 ms, so a gap of more than 25 ms is late. The first frame has no predecessor
  // and is compared with itself, a gap of 0. With 3 late frames of 120, the result is 2.5 %.
  const lateFrames = frames.filter((time, index) => time - (frames[index - 1] ?? time) > 1.5 * FRAME);
  return {
    firstPaint,
    sort: median(sorts),
    key: median(keys),
    lateFrames: (100 * lateFrames.length) / frames.length,
    holes,
    rows: await page.getByRole('row').count(),
  };
}

/** A screen with a table of 5,000 rows and six columns, as the user meets it. */
export async function benchTable() {
  const outDir = await mkdtemp(join(tmpdir(), 'table-bench-'));
  const config = {
    configFile: false,
    logLevel: 'warn',
    root: join(import.meta.dirname, 'table'),
    plugins: [svelte(), tailwindcss(), compileAhead()],
    build: { outDir, emptyOutDir: true },
  };
  await build(config);
  // The same configuration makes the server offer the folder that the build has just filled.
  const server = await preview(config);
  const browser = await chromium.launch({ executablePath: findBrowser() });
  try {
    const results = [];
    for (let load = 0; load < LOADS; load += 1) {
      const page = await browser.newPage({ viewport: { width: 1280, height: 900 } });
      // Has to be registered before the page is opened, since it runs in documents loaded from
      // then on, ahead of their own scripts.
      await page.addInitScript(recordSteps);
      await page.goto(server.resolvedUrls.local[0]);
      results.push(await measurePage(page));
      await page.close();
    }
    return MEASURES.map(({ key, name, unit, aim }) => ({
      name: `Table of 5,000 rows: ${name}`,
      value: Math.round(median(results.map(result => result[key]))),
      unit,
      aim,
    }));
  } finally {
    await browser.close();
    await server.close();
    await rm(outDir, { recursive: true });
  }
}
