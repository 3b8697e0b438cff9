/*
 * Measures how long the 100,000 files of an image take to get on the screen, beside reading the
 * image's layers directly. An engine started for this holds the image. Its layers are read before
 * the application starts, so the two don't compete. The application then shows the image's files
 * several times and opens a few of their folders, with the same engine and a temporary home.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { toFilesystemLayers } from '../../packages/main/src/imageFiles/toFilesystemLayers.ts';
import { RunningApplication } from '../../packages/testing/src/RunningApplication.ts';
import { startDockerEngine } from '../../packages/testing/src/startDockerEngine.ts';
import { createImage } from './createImage.mjs';
import { median } from './median.mjs';
import { readLayers } from './readLayers.mjs';

const FOLDERS = 100;
const FILES_PER_FOLDER = 1000;
const RUNS = 3;

/** The files of a large image on the screen, beside what it takes to read and parse its layers. */
export async function benchFiles() {
  const engine = await startDockerEngine();
  const HOME = mkdtempSync(join(tmpdir(), 'velkor-bench-'));
  try {
    // Makes empty files from `/files/1/1` to `/files/100/1000`.
    const command = `for folder in $(seq ${FOLDERS}); do mkdir -p /files/$folder; cd /files/$folder; touch $(seq ${FILES_PER_FOLDER}); done`;
    await createImage(engine, 'files', command);
    const [reading, making] = [[], []];
    for (let run = 0; run < RUNS; run++) {
      const start = performance.now();
      const layers = await readLayers(engine.socketPath, 'files');
      const read = performance.now();
      await toFilesystemLayers(layers);
      reading.push(read - start);
      // Counts from `start`, so the reading is included: 300 ms of reading and 200 ms for the
      // trees give 500.
      making.push(performance.now() - start);
    }
    const { shown, opened } = await measureTab(engine, HOME);
    const read = median(reading);
    return [
      { name: `reading the layers of ${FOLDERS * FILES_PER_FOLDER} files`, value: read, unit: 'ms' },
      { name: 'reading them and making their trees', value: median(making), unit: 'ms' },
      { name: 'until they are on the screen', value: shown, unit: 'ms' },
      { name: 'screen to reading', value: shown / read, unit: 'times', aim: 'at most 1.5' },
      { name: `opening a folder of ${FILES_PER_FOLDER}`, value: opened, unit: 'ms', aim: 'under 100 ms' },
    ];
  } finally {
    await engine.dispose();
    rmSync(HOME, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
  }
}

async function measureTab(engine, HOME) {
  await RunningApplication.build();
  const context = ['context', 'create', 'bench', `--docker=host=unix://${engine.socketPath}`];
  // Registers the engine under the same temporary `HOME` that the application gets, and before the
  // application starts.
  execFileSync('docker', context, { env: { ...process.env, HOME }, stdio: 'ignore' });
  const application = await RunningApplication.create({ HOME, BENCH_ENGINE: engine.socketPath });
  try {
    const page = await application.start('--extension-folder', join(import.meta.dirname, 'filesExtension'));
    await page.getByRole('navigation').getByRole('link', { name: 'Images' }).click();
    await page.getByText('files', { exact: true }).click();
    await page.getByRole('link', { name: 'Files' }).click();
    const shown = [];
    for (let run = 0; run < RUNS; run++) {
      const fetch = page.getByRole('button', { name: 'Fetch Layers' });
      await fetch.waitFor();
      const start = performance.now();
      await fetch.click();
      // The files were committed on top of the base image, so they are looked for in the last
      // layer of the list.
      await page.getByRole('list', { name: 'layers' }).getByRole('button').last().click();
      await page.getByRole('button', { name: 'files' }).waitFor();
      shown.push(performance.now() - start);
      // The last run stays on the tab, since the folders below are opened in its tree. The others
      // leave for Summary and come back, to fetch the layers anew.
      if (run === RUNS - 1) break;
      await page.getByRole('link', { name: 'Summary' }).click();
      await page.getByRole('link', { name: 'Files' }).click();
    }
    await page.getByRole('button', { name: 'files' }).click();
    const opened = [];
    for (let folder = 1; folder <= RUNS; folder++) {
      // Without `exact`, the name `1` would also match `10` and `100`. The clock runs inside the
      // page, so finding the button isn't counted.
      opened.push(
        await page.getByRole('button', { name: String(folder), exact: true }).evaluate(async button => {
          const start = performance.now();
          button.click();
          // The frame after the next begins once the next is drawn.
          await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
          const time = performance.now() - start;
          // Closes the folder once the time is taken, so that the next one opens in a tree of the
          // same size.
          button.click();
          return time;
        }),
      );
    }
    return { shown: median(shown), opened: median(opened) };
  } finally {
    await application.dispose();
  }
}
