/*
 * Starts the application in Electron through start.mjs, on a display of its own where possible,
 * and checks what web pages can get at and how the application ends. Whether the tests run is
 * settled while the module loads: without a usable Electron or a display, both are skipped. They
 * share one variable, application, which start fills and afterEach ends and disposes of, so each
 * test has to call start.
 */
import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { access, writeFile } from 'node:fs/promises';
import { createServer } from 'node:https';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { browserProcesses } from '@velkor-desktop/shell/testing/browserProcesses';
import { acmeExtension } from '@velkor-desktop/testing/acmeExtension';
import { createCertificate } from '@velkor-desktop/testing/createCertificate';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { listen } from '@velkor-desktop/testing/listen';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { writeExtension } from '@velkor-desktop/testing/writeExtension';
import { afterAll, afterEach, expect, test } from 'vitest';
import { findElectron, findObstacle } from './electron.mjs';
import { root } from './setup.mjs';

/** `npm start` with Electron itself, where that has been downloaded and can run. */
const electron = findElectron();
/**
 * DISPLAY gets some value here so that a missing screen doesn't yet count as an obstacle:
 * openDisplay looks for one only afterwards.
 */
const canRun = electron && !findObstacle(electron, { env: { ...process.env, DISPLAY: 'any' } });
const display = canRun && (await openDisplay());

/** One that nobody sees, where there is the program for it; else the user's own. */
async function openDisplay() {
  // Xvfb picks a free display number itself and writes it to descriptor 3, the fourth entry of
  // stdio: "99" and a line break become ":99".
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1400x900x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  afterAll(() => void server.kill());
  const started = once(server.stdio[3], 'data').then(([number]) => `:${number}`.trim());
  // An early exit leads to the user's display. If the program is missing, once rejects instead,
  // and the catch below gives the same answer.
  const failed = once(server, 'exit').then(() => process.env.DISPLAY);
  return Promise.race([started, failed]).catch(() => process.env.DISPLAY);
}

let application;

// Runs even after a test in which the application has already ended. Disposal waits until the
// process is gone.
afterEach(async () => {
  application.signal('SIGTERM');
  await application.ended();
  await application.dispose();
});

/** Answers the page of the main window. */
async function start(...args) {
  // Without a Wayland display in its environment, the application has only the X display chosen
  // above.
  application = await RunningApplication.create({ DISPLAY: display, WAYLAND_DISPLAY: undefined });
  application.hasTerminal = true;
  return application.startBy(join(root, 'scripts', 'start.mjs'), ...args);
}

/** Asks whoever comes for a certificate; answers the address of a picture there, and the names that were shown. */
async function servePicture({ key, cert }) {
  const names = [];
  // Clients without a certificate, or with one that no authority vouches for, must get through
  // too: otherwise the handshake would fail and names would stay empty.
  const options = { key, cert, requestCert: true, rejectUnauthorized: false };
  const server = createServer(options, ({ socket }, response) => {
    // A client that shows no certificate yields an object without subject, hence undefined in the
    // list.
    names.push(socket.getPeerCertificate().subject?.CN);
    response
      .writeHead(200, { 'Content-Type': 'image/svg+xml' })
      .end('<svg xmlns="http://www.w3.org/2000/svg"/>');
  });
  return { picture: `https://localhost:${await listen(server)}/`, names };
}

/** Gives the user a certificate. */
async function writeImporter(folder, { certPath }) {
  // Expects key.pem to be in the folder already. Electron imports certificate and key as one PKCS
  // #12 file, and the extension's activation lasts until that import calls back.
  const certificate = join(folder, 'user.p12');
  const files = ['-in', certPath, '-inkey', join(folder, 'key.pem'), '-out', certificate];
  await promisify(execFile)('openssl', ['pkcs12', '-export', ...files, '-passout', 'pass:']);
  const options = JSON.stringify({ certificate, password: '' });
  return writeExtension(
    join(folder, 'importer'),
    { name: 'importer' },
    `exports.activate = () => new Promise(resolve => require('electron').app.importCertificate(${options}, resolve))`,
  );
}

test.runIf(display)('pages get at nothing that is the user’s, and none can hold its own end', async () => {
  const folder = await createTemporaryFolder();
  const script = join(folder, 'script.mjs');
  // Empty, so that the import below can't fail because of what the script does, only because the
  // page may not load it.
  await writeFile(script, '');
  const certificate = await createCertificate(folder);
  const { picture, names } = await servePicture(certificate);
  const importer = await writeImporter(folder, certificate);
  const extensions = [acmeExtension, importer].flatMap(path => ['--extension-folder', path]);
  const page = await start(...extensions, '--ignore-certificate-errors');
  await application.printed('PluginSystem: initialization done.');

  await expect.soft(page.evaluate(`import('${pathToFileURL(script)}')`)).rejects.toThrow();
  const idleness = `navigator.permissions.query({ name: 'idle-detection' }).then(({ state }) => state)`;
  await expect.soft(page.evaluate(idleness)).resolves.toBe('denied');
  // decode settles only once the picture has loaded, so the server has noted its visitor before
  // names is compared.
  await page.evaluate(`Object.assign(new Image(), { src: '${picture}' }).decode()`);
  // One request without a certificate. Had the user's been sent, its common name would stand here.
  expect.soft(names).toEqual([undefined]);

  await page.getByRole('link', { name: 'Acme board' }).click();
  /** As if the user had clicked there, without which no page may object. */
  const runInBoard = script =>
    page.evaluate(`document.querySelector('webview').executeJavaScript(${JSON.stringify(script)}, true)`);
  const title = `document.querySelector('h1').textContent`;
  // Repeated, since the first attempts may come before the webview exists or has loaded its
  // heading.
  await eventually(() => expect(runInBoard(title)).resolves.toBe('Acme board'));
  // From here on the board objects to being unloaded; the new name must show up all the same.
  await runInBoard(`addEventListener('beforeunload', event => event.preventDefault())`);
  await page.evaluate(`executeCommand('acme.renameBoard', 'Notes')`);
  await eventually(() => expect(runInBoard(title)).resolves.toBe('Notes'));
});

test.runIf(display)('a closed terminal ends all in order', async () => {
  const extension = await writeExtension(
    await createTemporaryFolder(),
    {},
    `exports.deactivate = () => require('node:fs').writeFileSync(__dirname + '/stopped', '');`,
  );
  const page = await start('--extension-folder', extension);
  await application.printed('PluginSystem: initialization done.');
  // Changed just before the end, so that the shutdown has to keep even the latest setting.
  await page.evaluate(`updateConfigurationValue('sample.late', 'kept')`);
  application.closeTerminal();
  // What follows looks at what is left behind, which is final only after the exit.
  await expect(application.ended()).resolves.toBe(0);
  expect(browserProcesses(application.home)).toEqual([]);
  await access(join(extension, 'dist', 'stopped'));
  await expect(application.readSettings()).resolves.toMatchObject({ 'sample.late': 'kept' });
});
