/*
 * Tests the whole start: which window opens, with which exit code, and when Electron is
 * downloaded. Each test makes a copy of the project without Electron's binary, then either puts a
 * shell script in its place or lets the start download one from a local server. The application
 * runs with a headless browser at the front of PATH, and its output and code are compared. The
 * last tests call findObstacle directly, with small programs for Electron and unshare.
 */
import { createHash } from 'node:crypto';
import { chmod, cp, mkdir, readdir, readFile, symlink, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { strToU8, zipSync } from 'fflate';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { findBrowser } from '../packages/shell/src/browser/findBrowser.mjs';
import { findObstacle } from './electron.mjs';
import { root } from './setup.mjs';

/** `npm start` in a copy of the project, with small programs in the place of Electron's binary. */
const STAND_IN = `"${process.execPath}" "${root}/packages/shell/src/testing/electron/runInElectron.ts" "$@"`;
/**
 * Waits until the file for the first screen exists, so that this counts as a later failure, and
 * ends with a code that nothing else here uses.
 */
const FAIL_LATER = `${STAND_IN} & until [ -e "$VELKOR_DESKTOP_SHOWN_FILE" ]; do sleep 0.1; done; kill $!; wait; exit 7`;
/** Once its helper has gone, it fails. */
const HANG_UP = 'sleep 60 & trap "sleep 0.2; kill $! && exit 129" HUP; echo "Runs"; wait; exit 1';
/** A link that leads to itself can't be run, as little as what a virus scanner holds. */
const LOCK_AWAY = 'rm "$0" && ln -s electron "$0" && exit';

// Once for all tests, as the copies link to the dist folder of the real project.
beforeAll(() => RunningApplication.build());

async function createProject() {
  const folder = await createTemporaryFolder();
  const packages = join(folder, 'node_modules');
  // A folder of its own with links in it. Were it one link, the marks and Electron's files would
  // be written into the real project.
  await mkdir(packages);
  for (const name of ['dist', 'packages', 'extensions']) await symlink(join(root, name), join(folder, name));
  for (const name of ['scripts', 'package.json', 'package-lock.json', 'node_modules/electron']) {
    // Leaves out what a download leaves behind, its failure mark included, so that each copy
    // begins without Electron. The dot before the names stands for either kind of slash.
    const isOwn = source => !/electron.(dist|path\.txt|download-failed)$/.test(source);
    await cp(join(root, name), join(folder, name), {
      recursive: true,
      preserveTimestamps: true,
      filter: isOwn,
    });
  }
  for (const name of await readdir(join(root, 'node_modules'))) {
    // Electron has been copied above, and the hidden entries hold the marks, which each copy
    // writes for itself.
    if (name === 'electron' || name.startsWith('.')) continue;
    await symlink(join(root, 'node_modules', name), join(packages, name));
  }
  const lock = createHash('sha256').update(await readFile(join(folder, 'package-lock.json')));
  await writeFile(join(packages, '.installed-lock'), lock.digest('hex'));
  await writeFile(join(packages, '.installed-with'), process.versions.modules);
  return folder;
}

async function writeProgram(path, text) {
  await writeFile(path, `#!/bin/sh\n${text}\n`);
  // A file written without a mode can't be executed.
  await chmod(path, 0o755);
}

/** What the download leaves. Each program can be run as Node.js, too, by which it is tried before. */
async function installElectron(project, program, trial = 'exit') {
  const folder = join(project, 'node_modules', 'electron');
  await mkdir(join(folder, 'dist'));
  await writeFile(join(folder, 'path.txt'), 'electron');
  // findObstacle first runs the binary with ELECTRON_RUN_AS_NODE, and a plain exit passes this
  // trial with code 0. The program proper is reached only in the real start.
  await writeProgram(join(folder, 'dist', 'electron'), `[ "$ELECTRON_RUN_AS_NODE" ] && ${trial}\n${program}`);
}

/** Stands for the place from which Electron is downloaded; answers its address and what was asked for. */
async function serveElectron(program) {
  const requests = [];
  const { version } = JSON.parse(await readFile(join(root, 'node_modules/electron/package.json'), 'utf-8'));
  // The upper 16 bits of the attributes hold the Unix mode, here that of a regular file with 755,
  // and os 3 says that they are to be read so. Without it the unpacked program couldn't be
  // executed.
  const archive = zipSync({
    electron: [strToU8(`#!/bin/sh\n${program}\n`), { os: 3, attrs: 0o100755 << 16 }],
    version: strToU8(version),
  });
  // Electron's installer asks for exactly this name, and looks up the archive's sum in
  // SHASUMS256.txt by it.
  const name = `electron-v${version}-${process.platform}-${process.arch}.zip`;
  const sum = createHash('sha256').update(archive).digest('hex');
  const files = { [name]: archive, 'SHASUMS256.txt': `${sum} *${name}` };
  const server = createServer((request, response) => {
    const file = request.url.split('/').at(-1);
    requests.push(file);
    // Without a program everything is missing, which stands for a failed download. The request has
    // been noted by then, so failed ones count, too.
    if (!program || !files[file]) response.statusCode = 404;
    response.end(program && files[file]);
  });
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise(resolve => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  return { address: `http://127.0.0.1:${server.address().port}/`, requests };
}

async function createApplication(project, env) {
  const programs = join(project, 'bin');
  await mkdir(programs, { recursive: true });
  // The display isn't there, though the variable says so.
  await writeProgram(join(programs, 'chromium'), `exec "${findBrowser()}" --headless=new "$@"`);
  // Any value of DISPLAY passes the check for a display. The cache belongs to the project, or an
  // archive from elsewhere would spare the download that the tests count. The case's own variables
  // come last and so win over these.
  const application = await RunningApplication.create({
    PATH: `${programs}:${process.env.PATH}`,
    DISPLAY: ':nowhere',
    WAYLAND_DISPLAY: undefined,
    electron_config_cache: join(project, 'cache'),
    electron_use_remote_checksums: '1',
    ...env,
  });
  // Runs after a failed test, too, so no application outlives it; its files go only when it has
  // ended.
  onTestFinished(async () => {
    application.signal('SIGTERM');
    await application.ended();
    await application.dispose();
  });
  return application;
}

const scriptOf = project => join(project, 'scripts', 'start.mjs');

test('downloads Electron once, and starts in it', async () => {
  const project = await createProject();
  // In the trial the condition holds, and the script ends with 0. The variable is also set for the
  // whole start below, so the window appears only if the start takes it away again for the real
  // run.
  const { address, requests } = await serveElectron(`[ "$ELECTRON_RUN_AS_NODE" ] || exec ${STAND_IN}`);
  for (const _start of ['first', 'second']) {
    const application = await createApplication(project, {
      ELECTRON_MIRROR: address,
      ELECTRON_RUN_AS_NODE: '1',
    });
    application.launch(scriptOf(project));
    await application.printed('PluginSystem: initialization done.');
    expect(application.output).toContain('BrowserWindow');
    application.signal('SIGINT');
    await expect(application.ended()).resolves.toBe(0);
    expect(application.output).not.toContain('in a browser instead');
  }
  // The archive and the file of sums, both asked for by the first start. The second one finds the
  // binary.
  expect(requests).toHaveLength(2);
});

test('without Electron a browser shows the window, and the download is tried again another day', async () => {
  const project = await createProject();
  const { address, requests } = await serveElectron();
  // The first start reports the failure and leaves its mark. The second one sees that the mark is
  // of today, and neither asks nor reports again.
  for (const failures of [1, 0]) {
    const application = await createApplication(project, { ELECTRON_MIRROR: address });
    await application.startBy(scriptOf(project));
    expect(application.output.match(/^Electron couldn't be downloaded.*404.*$/gm) ?? []).toHaveLength(
      failures,
    );
  }
  // The installer gives up at the first 404, so no second file is asked for.
  expect(requests).toHaveLength(1);
});

test('goes on when nobody reads its output', async () => {
  const project = await createProject();
  const { address } = await serveElectron();
  const application = await createApplication(project, { ELECTRON_MIRROR: address });
  // A write to a closed pipe raises an error event, which would end the process if start.mjs
  // didn't listen to it.
  application.isRead = false;
  const page = await application.startBy(scriptOf(project));
  await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).waitFor();
});

// The first and last programs pass the trial and fail only in the real start; the last one
// replaces itself by the endless link as it passes. The second is never run, as the missing
// display is noticed before.
test.each([
  ['ends at once', 'exit 1', {}, 'Electron failed before its first screen (code 1).'],
  ['has no display', '', { DISPLAY: undefined }, 'Electron needs a display, and there is none.'],
  ['is kept from starting', '', {}, 'Electron failed before its first screen (spawn ELOOP).', LOCK_AWAY],
])('where Electron %s, a browser shows the window', async (_case, program, env, reason, trial) => {
  const project = await createProject();
  await installElectron(project, program, trial);
  const application = await createApplication(project, env);
  await application.startBy(scriptOf(project));
  expect(application.output).toContain(`${reason} The window opens in a browser instead.\n`);
});

// The code of each program has to come out unchanged: 0 for a start that leaves the window to
// another, 7 for the late failure, 130 and 129 for the two signals.
test.each([
  ['a second start', 'exit 0', 0],
  ['a failure after the first screen', FAIL_LATER, 7],
  [
    'Ctrl+C',
    'trap "exit 130" INT; echo "Runs"; while :; do sleep 0.1; done',
    130,
    application => application.signal('SIGINT'),
  ],
  ['a closed terminal', HANG_UP, 129, application => application.closeTerminal()],
])('%s opens no other window', async (_case, program, code, end) => {
  const project = await createProject();
  await installElectron(project, program);
  const application = await createApplication(project, {});
  application.hasTerminal = true;
  application.launch(scriptOf(project));
  if (end) {
    // The programs set their trap before they print this, so the signal can't come too early.
    await application.printed('Runs');
    end(application);
  }
  await expect(application.ended()).resolves.toBe(code);
  expect(application.output).not.toContain('browser');
});

// Root is let through before unshare is asked. For the others it fails, and only a helper with the
// right owner and mode helps. passwd usually belongs to root with mode 4755, which a test without
// root's rights couldn't give to a file of its own; statSync follows the link to it.
test.each([
  ['root', { user: 0 }, undefined],
  ['an ordinary user', { user: 1000 }, expect.stringMatching(/sudo chown root .* && sudo chmod 4755 /)],
  ['an ordinary user, with a helper of root', { user: 1000, helper: '/usr/bin/passwd' }, undefined],
])('where namespaces are forbidden, %s', async (_case, { user, helper }, reason) => {
  const folder = await createTemporaryFolder();
  await writeProgram(join(folder, 'electron'), '');
  await writeProgram(join(folder, 'unshare'), 'exit 1');
  if (helper) await symlink(helper, join(folder, 'chrome-sandbox'));
  // With only this folder in PATH, the failing unshare is the one that is found.
  const env = { DISPLAY: ':0', PATH: folder };
  expect(findObstacle(join(folder, 'electron'), { env, user })?.reason).toEqual(reason);
});

test('names the packages for missing libraries', async () => {
  const binary = join(await createTemporaryFolder(), 'electron');
  await writeProgram(
    binary,
    'echo "electron: error while loading shared libraries: libnss3.so" >&2; exit 127',
  );
  // The first line of the errors becomes part of the reason, and its words "shared libraries" are
  // what brings the packages. The check of namespaces isn't reached.
  const { reason, packages } = findObstacle(binary, { env: { DISPLAY: ':0' } });
  expect(reason).toContain('libnss3.so');
  expect(packages).toContain('libnss3');
});
