/*
 * Drives the built application through its page, its output and its exit code. The build is made
 * once, while each test puts an application of its own into a shared variable, which a hook
 * disposes of afterwards. The first group does without an engine. The second shares one Docker
 * engine and one temporary home folder, through which both the docker command and the application
 * find that engine. Containers outlive the test that starts them, so their names must differ
 * between tests.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Locator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import type { DockerEngine } from './testing/DockerEngine.ts';
import { RunningApplication } from './testing/RunningApplication.ts';
import { startDockerEngine } from './testing/startDockerEngine.ts';
import { writeExtension } from './testing/writeExtension.ts';

/** The whole application, as a user starts and clicks it, with a real engine. */
vi.setConfig({ testTimeout: 60_000, hookTimeout: 120_000 });

/**
 * Each test has to assign it, or the hook after it would dispose of the previous test's
 * application again.
 */
let application: RunningApplication;

beforeAll(() => RunningApplication.build());
afterEach(() => application.dispose());

describe('the program', () => {
  test('opens its window, keeps a late setting, and ends with code 0', async () => {
    application = await RunningApplication.create();
    const page = await application.start();
    await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).waitFor();
    // Polled, since the window can be there first. The line checked next isn't polled, so it has
    // to be in the output by then.
    await vi.waitFor(() => expect(application.output).toContain('PluginSystem: initialization done.'));
    expect(application.output).toContain('System ready. Loading extensions...');

    await page.evaluate(`updateConfigurationValue('sample.late', 'kept')`);
    // With void the expression has no promise to wait for, which a closing page might never
    // settle.
    await page.evaluate('void windowClose()');
    await expect(application.ended()).resolves.toBe(0);
    await expect(application.readSettings()).resolves.toMatchObject({ 'sample.late': 'kept' });
  });

  test('a second start says so and ends with code 0', async () => {
    application = await RunningApplication.create();
    await application.start();
    const second = application.run();
    // Nothing is awaited between the start and this listener: an exit that went unheard would
    // leave the test waiting until its timeout.
    await once(second, 'exit');
    expect(second.exitCode).toBe(0);
    expect(application.output).toContain('An instance of Velkor Desktop is already running. Stopping');
  });
});

describe('with a Docker engine', () => {
  let engine: DockerEngine;
  let userFolder: string;

  // HOME makes the command keep its contexts in the temporary folder instead of the user's own. A
  // command that fails rejects, and so fails the test.
  const docker = (...args: string[]) =>
    promisify(execFile)('docker', args, { env: { ...process.env, HOME: userFolder } });
  // Options go before the image, since what follows it is the command to run. The long sleep keeps
  // the container running meanwhile.
  const runContainer = (name: string, ...options: string[]) =>
    docker('run', '--detach', '--name', name, ...options, 'busybox', 'sleep', '1000');
  // Without exact, Playwright would also take rows whose name merely contains the text.
  const row = (page: Page, name: string): Locator => page.getByRole('row', { name, exact: true });

  beforeAll(async () => {
    engine = await startDockerEngine();
    userFolder = await mkdtemp(join(tmpdir(), 'velkor-user-'));
    // The socket's path is known only once the engine runs. It is written here once, so the engine
    // has to come back at the same path when a test restarts it.
    await docker('context', 'create', 'test', '--docker', `host=unix://${engine.socketPath}`);
    await docker('context', 'use', 'test');
  });
  afterAll(async () => {
    await engine.dispose();
    await rm(userFolder, { recursive: true });
  });

  async function openContainers(): Promise<Page> {
    application = await RunningApplication.create({ HOME: userFolder });
    const page = await application.start();
    await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).click();
    return page;
  }

  test('the list follows the engine within two seconds, also after its sudden end', async () => {
    // By this label Compose marks the containers of a project, and the list shows a row for the
    // project besides theirs.
    await runContainer('first', '--label', 'com.docker.compose.project=test-shop');
    await runContainer('second', '--label', 'com.docker.compose.project=test-shop');
    const page = await openContainers();
    await row(page, 'test-shop').waitFor();
    await row(page, 'first').waitFor();

    await runContainer('newcomer');
    await row(page, 'newcomer').waitFor({ timeout: 2000 });
    // Without a grace period: sleep as a container's first process ignores the polite signal, and
    // the stop would take the default ten seconds.
    await docker('stop', '--time', '0', 'newcomer');
    await row(page, 'newcomer').getByText('EXITED').waitFor({ timeout: 2000 });

    // The rows have to go with the engine and return with it. The removal at the end shows that
    // changes are followed again, not just that the list was loaded once more.
    await engine.kill();
    await row(page, 'newcomer').waitFor({ state: 'detached', timeout: 10_000 });
    await engine.start();
    await row(page, 'newcomer').waitFor({ timeout: 10_000 });
    await docker('rm', '--force', 'newcomer');
    await row(page, 'newcomer').waitFor({ state: 'detached', timeout: 2000 });
  });

  test('extensions that fail in every way harm nobody else', async () => {
    await runContainer('steady');
    application = await RunningApplication.create({ HOME: userFolder });
    // Each key becomes an extension's folder and name. In turn they fail during activation, never
    // finish it, reject 100 ms after it with nobody to catch that, and throw when asked for a
    // provider's status.
    const failures = {
      throws: "exports.activate = () => { throw new Error('careless'); };",
      hangs: 'exports.activate = () => new Promise(() => {});',
      forgets: 'exports.activate = () => { setTimeout(() => Promise.reject(new Error("forgotten")), 100); };',
      status: `exports.activate = () => {
        const provider = require('@velkor-desktop/api').provider.createProvider({ id: 'x', name: 'X', status: 'ready' });
        provider.registerLifecycle({ status: () => { throw new Error('no status'); } });
      };`,
    };
    const folders = await Promise.all(
      Object.entries(failures).map(([name, code]) =>
        writeExtension(join(application.home, name), { name }, code),
      ),
    );
    // The flag is repeated before each folder: four folders make eight arguments.
    const page = await application.start(...folders.flatMap(folder => ['--extension-folder', folder]));
    await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).click();
    // Long before the one that hangs is given up.
    await row(page, 'steady').waitFor({ timeout: 10_000 });
    await vi.waitFor(() => expect(application.output).toContain('Unhandled rejection Error: forgotten'));
    // The provider was created as ready, but its status callback throws, so it has to show as
    // unknown.
    expect(await page.evaluate('getProviderInfos()')).toContainEqual(
      expect.objectContaining({ name: 'X', status: 'unknown' }),
    );
  });
});
