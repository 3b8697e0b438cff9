import { spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { findClosed, giveUpElectron, node, root } from './setup.mjs';

const folder = join(root, 'node_modules', 'electron');
/** Goes with the package, so a newly installed one is tried at once. */
const failureMark = join(folder, 'download-failed');

/** A slow line comes to a halt for seconds, not for this long. */
const LONGEST_SILENCE = 60_000;

/** What Electron needs and bare Debian and Ubuntu systems lack; the rest comes with these. */
const LIBRARIES = ['libgtk-3-0', 'libnss3', 'libgbm1', 'alsa-utils'];

/** Electron's own binary, when it was downloaded. */
export function findElectron() {
  const pathFile = join(folder, 'path.txt');
  if (!existsSync(pathFile)) return undefined;
  const binary = join(folder, 'dist', readFileSync(pathFile, 'utf-8').trim());
  return existsSync(binary) ? binary : undefined;
}

/** Downloads Electron's binary if it is missing. Where that fails, the next day's first start tries again. */
export async function downloadElectron() {
  if (findElectron() || (existsSync(failureMark) && isToday(statSync(failureMark).mtime))) return;
  const closed = findClosed(folder);
  if (closed) {
    giveUpElectron(`Electron can't be downloaded: you may not write in ${closed}.`);
    return;
  }
  const failure = await runInstaller();
  // Another start may have downloaded it meanwhile.
  if (!failure || findElectron()) return;
  writeFileSync(failureMark, '');
  giveUpElectron(`Electron couldn't be downloaded (${failure}); another day it is tried again.`);
}

/** Runs Electron's own installer; answers why it failed, or nothing. */
async function runInstaller() {
  console.log('Downloading Electron, which shows the window…');
  const downloads = mkdtempSync(join(tmpdir(), 'velkor-electron-'));
  const installer = spawn(node, ['--no-warnings', join(folder, 'install.js')], {
    stdio: ['ignore', 'ignore', 'pipe'],
    env: {
      ...process.env,
      // Its own progress shows only after half a minute, and it would wait for a silent server for five.
      ELECTRON_GET_NO_PROGRESS: '1',
      ELECTRON_GET_USE_PROXY: '1',
      TMPDIR: downloads,
      TEMP: downloads,
      TMP: downloads,
    },
  });
  let errors = '';
  installer.stderr.on('data', chunk => {
    errors += chunk;
  });

  let size = 0;
  let lastChange = performance.now();
  let isSilent = false;
  // No system tells reliably what another process writes.
  const watch = setInterval(() => {
    const newSize = sizeOf(downloads) + sizeOf(join(folder, 'dist'));
    if (newSize !== size) lastChange = performance.now();
    // At the end the archive is moved away.
    if (newSize > size) showProgress(`${Math.round(newSize / 1e6)} MB`);
    size = newSize;
    isSilent = performance.now() - lastChange > LONGEST_SILENCE;
    if (isSilent) installer.kill();
  }, 500);
  const end = () => {
    clearInterval(watch);
    installer.kill();
    rmSync(downloads, { recursive: true, force: true });
  };
  const interrupt = () => {
    end();
    process.exit(1);
  };
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, interrupt);
  const code = await new Promise(resolve => installer.on('close', resolve));
  for (const signal of ['SIGINT', 'SIGTERM']) process.off(signal, interrupt);
  end();
  showProgress('');
  if (code === 0) return undefined;
  if (isSilent) return 'nothing more came';
  if (errors.includes('fetch failed')) return 'no connection; a proxy is taken from HTTPS_PROXY';
  return /Error: (.*)/.exec(errors)?.[1] ?? `its installer ended with code ${code}`;
}

/** On a terminal, in place of what it showed before. */
function showProgress(text) {
  if (process.stdout.isTTY) process.stdout.write(`\r\x1b[K${text}`);
}

/**
 * Says why Electron can't show a window here, and which Debian packages would mend that, or whether the reason itself says what
 * does; answers nothing where it can. Without a binary, it says what is known without one.
 */
export function findObstacle(binary, { env = process.env, user = process.getuid?.() } = {}) {
  if (process.platform !== 'linux') return undefined;
  if (!env.DISPLAY && !env.WAYLAND_DISPLAY) return { reason: 'Electron needs a display, and there is none.' };
  if (!binary) return undefined;
  const run = spawnSync(binary, ['-e', '0'], {
    env: { ...env, ELECTRON_RUN_AS_NODE: '1' },
    encoding: 'utf-8',
    timeout: 30_000,
  });
  if (run.status !== 0) {
    const end = run.error?.message ?? `its program ended with ${run.signal ?? `code ${run.status}`}`;
    const message = /.+/.exec(run.stderr)?.[0] ?? end;
    const packages = message.includes('shared libraries') ? LIBRARIES : undefined;
    return { reason: `Electron can't run here: ${message}.`, packages };
  }
  const sandbox = join(dirname(binary), 'chrome-sandbox');
  if (user === 0 || isRootsHelper(sandbox) || mayCreateNamespaces(env)) return undefined;
  return {
    reason: `This system keeps Electron from isolating its pages. These two commands let it: sudo chown root "${sandbox}" && sudo chmod 4755 "${sandbox}"`,
    hasAdvice: true,
  };
}

function isRootsHelper(sandbox) {
  if (!existsSync(sandbox)) return false;
  const { uid, mode } = statSync(sandbox);
  return uid === 0 && (mode & 0o7777) === 0o4755;
}

/** Ubuntu's AppArmor lets only programs that it knows have rights in a namespace, `unshare` among them. */
function mayCreateNamespaces(env) {
  const restriction = '/proc/sys/kernel/apparmor_restrict_unprivileged_userns';
  if (existsSync(restriction) && readFileSync(restriction, 'utf-8').trim() === '1') return false;
  const { status } = spawnSync('unshare', ['--user', '--map-root-user', 'true'], { env });
  // Where that program is missing, nothing speaks against it.
  return status === 0 || status === null;
}

function isToday(date) {
  return date.toDateString() === new Date().toDateString();
}

/** Files can go while they are counted. */
function sizeOf(path) {
  try {
    if (!statSync(path).isDirectory()) return statSync(path).size;
    return readdirSync(path).reduce((sum, name) => sum + sizeOf(join(path, name)), 0);
  } catch {
    return 0;
  }
}
