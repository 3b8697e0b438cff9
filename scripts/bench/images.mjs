/*
 * Times two jobs on an engine that it starts: saving one large image, beside the docker command,
 * and listing 2000 images, beside the engine's own answer. Both measurements share that engine,
 * one client and a temporary folder, which takes the saved archives and then serves as HOME for
 * the docker command and the application. The save comes first, before the many images are loaded.
 * The engine and the folder go away at the end, even when a measurement fails.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { create, entries, WriteEntry } from 'tar';
import { ArchiveFiles } from '../../packages/main/src/engines/archives/ArchiveFiles.ts';
import { EngineClient } from '../../packages/main/src/engines/client/EngineClient.ts';
import { ImageArchives } from '../../packages/main/src/engines/images/ImageArchives.ts';
import { RunningApplication } from '../../packages/testing/src/RunningApplication.ts';
import { startDockerEngine } from '../../packages/testing/src/startDockerEngine.ts';
import { createImage } from './createImage.mjs';
import { measureSearch } from './measureSearch.mjs';
import { median } from './median.mjs';
import { residentMemory } from './processMemory.mjs';

const IMAGES = 2000;
const RUNS = 15;
const SAVED_MEGABYTES = 1024;

/** Lists and archives of images, each beside what the engine or the docker command needs for the same. */
export async function benchImages() {
  const engine = await startDockerEngine();
  const folder = mkdtempSync(join(tmpdir(), 'velkor-bench-'));
  const client = new EngineClient(engine.socketPath);
  try {
    // The second measurement starts only when the first has ended; side by side, each would slow
    // the other and spoil its times.
    return [...(await measureSave(engine, client, folder)), ...(await measureList(engine, client, folder))];
  } finally {
    await engine.dispose();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
  }
}

async function measureSave(engine, client, folder) {
  // Random bytes hardly compress, so the layer keeps its size however it is stored. Blocks of 1M
  // make the count the size in megabytes.
  await createImage(engine, 'big', `dd if=/dev/urandom of=/big bs=1M count=${SAVED_MEGABYTES}`);
  // Answers this client for whatever engine is asked for, so the id 'bench' below needs no
  // registered engine.
  const connections = { getMatchingProvider: () => ({ api: client }) };
  const archives = new ImageArchives(
    connections,
    { track: () => {} },
    { now: () => new Date() },
    new ArchiveFiles(),
  );
  const [theirs, ours] = [[], []];
  let memory = 0;
  // Taken once the archives are set up, so that the memory reported is only the growth from here
  // on.
  const before = residentMemory(process.pid);
  for (let run = 0; run < 3; run++) {
    const start = performance.now();
    await engine.docker('save', '--output', join(folder, 'theirs.tar'), 'big');
    // Ends the command's time and begins the application's, so each run measures both, one after
    // the other.
    const between = performance.now();
    // Samples every 100 ms while the save is awaited, and keeps the highest growth of all three
    // runs, not a median. A shorter peak between two samples goes unnoticed.
    const watch = setInterval(() => {
      memory = Math.max(memory, residentMemory(process.pid) - before);
    }, 100);
    await archives.saveImage('bench', 'big', join(folder, 'ours.tar'));
    clearInterval(watch);
    theirs.push(between - start);
    ours.push(performance.now() - between);
  }
  // Speed is the inverse of time, so the command's time is divided by the application's: 1000 ms
  // against 1250 ms gives 0.8.
  const [command, application] = [median(theirs), median(ours)];
  return [
    { name: `docker save of ${SAVED_MEGABYTES} MB`, value: command, unit: 'ms' },
    { name: 'the same by the application', value: application, unit: 'ms' },
    {
      name: 'its speed to that of docker save',
      value: command / application,
      unit: 'times',
      aim: 'over 0.8',
    },
    { name: 'memory that it takes', value: memory, unit: 'MB', aim: 'under 100 MB' },
  ];
}

/** Loads many images at once, which all have the one layer of another. */
async function loadImages(client) {
  // The parts stay in memory by their path in the archive, since the manifest refers to its config
  // and layers by path.
  const parts = new Map();
  for await (const entry of entries(await client.getImages(['busybox']))) {
    parts.set(entry.path, await entry.bytes());
  }
  const decode = path => JSON.parse(new TextDecoder().decode(parts.get(path)));
  const [{ Config, Layers }] = decode('manifest.json');
  const config = decode(Config);
  const images = Array.from({ length: IMAGES }, (_, index) => ({
    Config: `${index}.json`,
    RepoTags: [`image-${index}:latest`],
    Layers,
  }));
  // The differing comment gives each config its own digest, and so each image its own id. With
  // equal configs, the engine would have one image with 2000 tags.
  const archive = create({}, [
    new WriteEntry({ path: 'manifest.json' }, JSON.stringify(images)),
    ...Layers.map(path => new WriteEntry({ path }, parts.get(path))),
    ...images.map(
      (image, index) =>
        new WriteEntry({ path: image.Config }, JSON.stringify({ ...config, comment: String(index) })),
    ),
  ]);
  const progress = await client.loadImage(Readable.from(archive, { objectMode: false }));
  // Reading the progress to its end waits for the load; the list would otherwise be timed while
  // images still arrive.
  for await (const _ of progress);
}

async function measureList(engine, client, HOME) {
  await loadImages(client);
  await RunningApplication.build();
  const context = ['context', 'create', 'bench', `--docker=host=unix://${engine.socketPath}`];
  // The docker command keeps contexts below HOME by default, so this one lands in the folder that
  // the application gets as its HOME, too.
  execFileSync('docker', context, { env: { ...process.env, HOME }, stdio: 'ignore' });
  const application = await RunningApplication.create({ HOME });
  try {
    const page = await application.start();
    // At first nothing answers yet.
    const isThere = async count => (await window.listImages().catch(() => [])).length >= count;
    // The function runs in the page, where this module's constants don't exist, so the count goes
    // along as an argument. More images than that are fine, as the engine also has busybox.
    await page.waitForFunction(isThere, IMAGES, {
      timeout: 60_000,
      polling: 500,
    });
    const [own, merged] = [[], []];
    for (let run = 0; run < RUNS; run++) {
      const start = performance.now();
      await client.listImages({ digests: true });
      own.push(performance.now() - start);
      merged.push(
        await page.evaluate(async () => {
          // The page's own clock leaves out the way from this process to the page and back.
          const start = performance.now();
          await window.listImages();
          return performance.now() - start;
        }),
      );
    }
    const [answer, list] = [median(own), median(merged)];
    return [
      { name: `the engine's own list of ${IMAGES} images`, value: answer, unit: 'ms' },
      { name: 'the merged list in the page', value: list, unit: 'ms' },
      { name: 'merged to own', value: list / answer, unit: 'times', aim: 'at most 2' },
      ...(await measureSearch(page, { list: 'Images', row: 'image-', text: 'image-42' })),
    ];
  } finally {
    await application.dispose();
  }
}
