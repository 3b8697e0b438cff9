/*
 * Starts the built application with extensions that misbehave on purpose, and checks that the rest
 * of it goes on working. One Docker engine and one build serve both tests, while each test creates
 * an application for itself, which is disposed afterwards. A test writes its extensions into
 * folders below the application's home, names them on the command line, and then judges by what
 * the page shows and what the application prints.
 */
import { join } from 'node:path';
import { createDockerHome } from '@velkor-desktop/testing/createDockerHome';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { writeExtension } from '@velkor-desktop/testing/writeExtension';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';

/** The whole application, as a user sees it, with a real engine. */
let engine: DockerEngine;
/**
 * Each test has to assign this before anything can fail, since afterEach disposes whatever it
 * holds.
 */
let application: RunningApplication;

beforeAll(async () => {
  [engine] = await Promise.all([startDockerEngine(), RunningApplication.build()]);
});
afterAll(() => engine.dispose());
afterEach(() => application.dispose());

test('extensions that fail in every way harm nobody else', async () => {
  // The container gives the page a row to show that comes from the engine and not from an
  // extension.
  await engine.docker('run', '--detach', '--name', 'steady', 'busybox', 'sleep', '1000');
  application = await RunningApplication.create({ HOME: await createDockerHome(engine) });
  // Each entry becomes the code of an extension of that name. Two go wrong during activation;
  // "forgets" rejects 100 ms later, when no caller is left to catch it, and "status" fails only
  // when its provider is asked.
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
  // Nobody waits for the one that hangs until it is given up.
  await application.writeSettings({ 'extensions.maxActivationTime': 100 });
  // Each folder needs a flag of its own, so four folders become eight arguments.
  const page = await application.start(...folders.flatMap(folder => ['--extension-folder', folder]));
  await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).click();
  await page.getByRole('row', { name: 'steady', exact: true }).waitFor();
  await application.printed('Unhandled rejection Error: forgotten');
  // The provider is created as "ready", so "unknown" can't be left over from its start. Nothing
  // announces the change, hence the polling.
  await vi.waitFor(
    async () =>
      expect(await page.evaluate('getProviderInfos()')).toContainEqual(
        expect.objectContaining({ name: 'X', status: 'unknown' }),
      ),
    { timeout: 30_000 },
  );
});

test('extensions that end their process don’t end the application, which can still be quit', async () => {
  application = await RunningApplication.create();
  const write = (name: string, code: string, extensionDependencies: string[] = []): Promise<string> =>
    writeExtension(join(application.home, name), { name, extensionDependencies }, code);
  const folders = await Promise.all([
    write('loads', 'process.exit(1);'),
    write('activates', 'exports.activate = () => process.exit(1);'),
    write(
      'runs',
      `process.on('uncaughtException', () => process.exit(1));
      process.on('unhandledRejection', async () => process.exit(1));
      process.on('exit', () => process.exit());
      exports.activate = () => {
        setTimeout(async () => process.exit(2));
        setTimeout(() => { throw new Error('careless'); }, 100);
      };`,
      ['acme.loads', 'acme.activates'],
    ),
  ]);
  const page = await application.start(...folders.flatMap(folder => ['--extension-folder', folder]));
  // The callback with exit code 2 is async, so the refused exit surfaces as a rejection; the other
  // callback throws directly and surfaces as an uncaught error.
  await application.printed('Unhandled rejection Error: process.exit(2) would end the application');
  await application.printed('Uncaught error Error: careless');
  const states = await page.evaluate(
    'listExtensions().then(list => Object.fromEntries(list.map(({ id, state, error }) => [id, error?.message ?? state])))',
  );
  // The third extension depends on both others, so its "started" also shows that failed
  // dependencies don't hold it back.
  expect(states).toMatchObject({
    'acme.loads': expect.stringContaining('process.exit(1) would end the application'),
    'acme.activates': expect.stringContaining('process.exit(1) would end the application'),
    'acme.runs': 'started',
  });
  await page.evaluate('void windowClose()');
  // The extensions tried to exit with 1 and 2, so 0 tells an ordinary end from theirs.
  await expect(application.ended()).resolves.toBe(0);
});
