import { createDockerHome } from '@velkor-desktop/testing/createDockerHome';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import type { Locator } from 'playwright-core';
import { afterAll, afterEach, beforeAll, test } from 'vitest';
import { VelkorProgram } from '../testing/velkorProgram/VelkorProgram.ts';

/** The whole application, as a user sees it, with real engines of both kinds. */
let engine: DockerEngine;
let behindVelkor: DockerEngine;
let velkor: VelkorProgram;
let application: RunningApplication;

beforeAll(async () => {
  [engine, behindVelkor] = await Promise.all([
    startDockerEngine(),
    startDockerEngine(),
    RunningApplication.build(),
  ]);
  velkor = await VelkorProgram.create(behindVelkor);
});
afterAll(async () => {
  await velkor.dispose();
  await Promise.all([engine.dispose(), behindVelkor.dispose()]);
});
afterEach(() => application.dispose());

test('the list of containers follows the engines, also after their sudden end', async () => {
  const run = (name: string, ...options: string[]) =>
    engine.docker('run', '--detach', '--name', name, ...options, 'busybox', 'sleep', '1000');
  await run('first', '--label', 'com.docker.compose.project=test-shop');
  await run('second', '--label', 'com.docker.compose.project=test-shop');
  await behindVelkor.docker('run', '--detach', '--name', 'other', 'busybox', 'sleep', '1000');
  const HOME = await createDockerHome(engine);
  application = await RunningApplication.create({ HOME, PATH: velkor.searchPath });
  const page = await application.start();
  const row = (name: string): Locator => page.getByRole('row', { name, exact: true });
  await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).click();
  await row('test-shop').waitFor();
  await row('first').waitFor();
  await row('other').waitFor();

  await run('newcomer');
  await row('newcomer').waitFor();
  await engine.docker('stop', '--time', '0', 'newcomer');
  await row('newcomer').getByText('EXITED').waitFor();

  await velkor.kill();
  await row('other').waitFor({ state: 'detached' });
  await engine.kill();
  await row('newcomer').waitFor({ state: 'detached' });
  await engine.start();
  await row('newcomer').waitFor();
  await engine.docker('rm', '--force', 'newcomer');
  await row('newcomer').waitFor({ state: 'detached' });
});
