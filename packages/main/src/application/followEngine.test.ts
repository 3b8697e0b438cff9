/*
 * Shows that the lists in the window follow what happens in two Docker engines, one reached
 * directly and one through a Velkor program. Engines and program are started once and shared,
 * while the application is made in the test and disposed of after it. The test makes things behind
 * the application's back, then ends and restarts their sources, and waits for rows to come and go.
 */
import { join } from 'node:path';
import { createDockerHome } from '@velkor-desktop/testing/createDockerHome';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import type { Locator } from 'playwright-core';
import { afterAll, afterEach, beforeAll, test } from 'vitest';
import { LibvelkorApiExtension } from '../engines/client/LibvelkorApiExtension.ts';
import { VelkorProgram } from '../testing/velkorProgram/VelkorProgram.ts';

/** The whole application, as a user sees it, with real engines of both kinds. */
let engine: DockerEngine;
let behindVelkor: DockerEngine;
let velkor: VelkorProgram;
let application: RunningApplication;

beforeAll(async () => {
  // The build gives nothing to keep, so only two of the three results are taken.
  [engine, behindVelkor] = await Promise.all([
    startDockerEngine(),
    startDockerEngine(),
    RunningApplication.build(),
  ]);
  // Needs a running engine, so it can't join the starts above.
  velkor = await VelkorProgram.create(behindVelkor);
});
afterAll(async () => {
  // The program goes before the engine it was created with.
  await velkor.dispose();
  await Promise.all([engine.dispose(), behindVelkor.dispose()]);
});
afterEach(() => application.dispose());

test('the lists follow the engines, that of containers also after their sudden end', async () => {
  const run = (name: string, ...options: string[]) =>
    engine.docker('run', '--detach', '--name', name, ...options, 'busybox', 'sleep', '1000');
  await run('first', '--label', 'com.docker.compose.project=test-shop');
  await run('second', '--label', 'com.docker.compose.project=test-shop');
  await behindVelkor.docker('run', '--detach', '--name', 'other', 'busybox', 'sleep', '1000');
  const HOME = await createDockerHome(engine);
  // HOME leads the application to the first engine, PATH to the Velkor program.
  application = await RunningApplication.create({ HOME, PATH: velkor.searchPath });
  const page = await application.start();
  const row = (name: string): Locator => page.getByRole('row', { name, exact: true });
  const show = (list: string): Promise<void> =>
    page.getByRole('navigation').getByRole('link', { name: list, exact: true }).click();
  await show('Containers');
  await row('test-shop').waitFor();
  await row('first').waitFor();
  await row('other').waitFor();

  const native = new LibvelkorApiExtension(join(application.home, 'velkor', 'velkor.sock'));
  const elsewhere: [list: string, name: string, make: (name: string) => Promise<unknown>][] = [
    ['Pods', 'a-pod', name => native.createPod({ name })],
    ['Images', 'an-image', name => engine.docker('tag', 'busybox', name)],
    ['Volumes', 'a-volume', name => engine.docker('volume', 'create', name)],
    ['Networks', 'a-network', name => engine.docker('network', 'create', name)],
    ['Secrets', 'a-secret', name => native.createSecret({ Name: name, Data: '' })],
  ];
  for (const [list, name, make] of elsewhere) {
    // The list is open before the thing is made, so its row can't come from the first loading of
    // the list.
    await show(list);
    await make(name);
    await row(name).waitFor();
  }

  await show('Containers');
  await run('newcomer');
  await row('newcomer').waitFor();
  await engine.docker('stop', '--time', '0', 'newcomer');
  await row('newcomer').getByText('EXITED').waitFor();

  // Each source is ended alone, and a row that came from it has to go: `other` with Velkor,
  // `newcomer` with the engine.
  await velkor.kill();
  await row('other').waitFor({ state: 'detached' });
  await engine.kill();
  await row('newcomer').waitFor({ state: 'detached' });
  await engine.start();
  await row('newcomer').waitFor();
  // That this removal is noticed shows that the engine is followed again after its restart, not
  // just listed once.
  await engine.docker('rm', '--force', 'newcomer');
  await row('newcomer').waitFor({ state: 'detached' });
});
