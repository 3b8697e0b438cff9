import type { Locator } from 'playwright-core';
import { afterAll, afterEach, beforeAll, test } from 'vitest';
import { createDockerHome } from '../testing/createDockerHome.ts';
import type { DockerEngine } from '../testing/DockerEngine.ts';
import { RunningApplication } from '../testing/RunningApplication.ts';
import { startDockerEngine } from '../testing/startDockerEngine.ts';

/** The whole application, as a user sees it, with a real engine. */
let engine: DockerEngine;
let application: RunningApplication;

beforeAll(async () => {
  [engine] = await Promise.all([startDockerEngine(), RunningApplication.build()]);
});
afterAll(() => engine.dispose());
afterEach(() => application.dispose());

test('the list of containers follows the engine, also after its sudden end', async () => {
  const run = (name: string, ...options: string[]) =>
    engine.docker('run', '--detach', '--name', name, ...options, 'busybox', 'sleep', '1000');
  await run('first', '--label', 'com.docker.compose.project=test-shop');
  await run('second', '--label', 'com.docker.compose.project=test-shop');
  application = await RunningApplication.create({ HOME: await createDockerHome(engine) });
  const page = await application.start();
  const row = (name: string): Locator => page.getByRole('row', { name, exact: true });
  await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).click();
  await row('test-shop').waitFor();
  await row('first').waitFor();

  await run('newcomer');
  await row('newcomer').waitFor();
  await engine.docker('stop', '--time', '0', 'newcomer');
  await row('newcomer').getByText('EXITED').waitFor();

  await engine.kill();
  await row('newcomer').waitFor({ state: 'detached' });
  await engine.start();
  await row('newcomer').waitFor();
  await engine.docker('rm', '--force', 'newcomer');
  await row('newcomer').waitFor({ state: 'detached' });
});
