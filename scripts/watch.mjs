/*
 * Builds what has changed, starts the application, then watches the sources and refreshes it after
 * each burst of changes. A timer gathers the events of a burst, and a chain of promises lets one
 * refresh finish before the next begins, so two restarts can't overlap.
 */
import { watch } from 'node:fs';
import { join } from 'node:path';
import { ApplicationProcess } from './ApplicationProcess.mjs';
import { buildChanged } from './build.mjs';
import { ENDINGS } from './endWith.mjs';
import { setUpWindow } from './setUpWindow.mjs';
import { root } from './setup.mjs';

/** Long enough for an editor to have written all its files. */
const QUIET_TIME = 100;

const electron = await setUpWindow();
let application;

function startApplication() {
  application = new ApplicationProcess(electron, process.argv.slice(2));
  application.on('exit', code => process.exit(code ?? 1));
}

async function restartApplication() {
  // Otherwise the handler from startApplication would end this process together with the old
  // application.
  application.removeAllListeners('exit');
  const ended = new Promise(resolve => application.once('exit', resolve));
  application.kill('SIGTERM');
  await ended;
  startApplication();
}

async function refresh() {
  try {
    const built = await buildChanged();
    if (built.length === 0) return;
    console.log(`Built ${built.join(', ')}`);
    // The renderer alone needs just a new page; renderer and shell together need a restart.
    if (built.every(target => target === 'packages/renderer')) application.reloadPage();
    else await restartApplication();
  } catch (error) {
    // The message says what to mend; the next change tries again.
    console.error(error);
  }
}

await buildChanged();
startApplication();
for (const signal of ENDINGS) {
  process.on(signal, () => {
    // Also while it ends only to be started again.
    application.on('exit', () => process.exit());
    application.kill(signal);
  });
}

let timer;
/**
 * refresh catches its own errors, so a failed build doesn't break the chain for later changes.
 */
let refreshing = Promise.resolve();
for (const folder of ['packages', 'extensions']) {
  watch(join(root, folder), { recursive: true }, (_event, file) => {
    if (!file || file.includes('node_modules')) return;
    clearTimeout(timer);
    timer = setTimeout(() => {
      refreshing = refreshing.then(refresh);
    }, QUIET_TIME);
  });
}
