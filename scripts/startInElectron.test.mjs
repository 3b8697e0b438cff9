import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { afterAll, afterEach, expect, test } from 'vitest';
import { findElectron, findObstacle } from './electron.mjs';
import { root } from './setup.mjs';

/** `npm start` with Electron itself, where that has been downloaded and can run. */
const electron = findElectron();
const canRun = electron && !findObstacle(electron, { env: { ...process.env, DISPLAY: 'any' } });
const display = canRun && (await openDisplay());

/** One that nobody sees, where there is the program for it; else the user's own. */
async function openDisplay() {
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1400x900x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  afterAll(() => void server.kill());
  const started = once(server.stdio[3], 'data').then(([number]) => `:${number}`.trim());
  const failed = once(server, 'exit').then(() => process.env.DISPLAY);
  return Promise.race([started, failed]).catch(() => process.env.DISPLAY);
}

let application;

afterEach(() => application.dispose());

/** Answers the page of the main window. */
async function start(...args) {
  application = await RunningApplication.create({ DISPLAY: display, WAYLAND_DISPLAY: undefined });
  return application.startBy(join(root, 'scripts', 'start.mjs'), ...args);
}

test.runIf(display)('opens its window', async () => {
  const page = await start();
  await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).waitFor();
  expect(application.output).not.toContain('in a browser instead');
  application.signal('SIGTERM');
  await expect(application.ended()).resolves.toBe(0);
});
