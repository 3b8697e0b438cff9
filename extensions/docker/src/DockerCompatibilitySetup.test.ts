/*
 * Checks that the choice of Docker contexts in the settings agrees with the Docker CLI's
 * configuration. `setUp` joins a real `DockerContextHandler` on a temporary folder with a fake
 * API. Tests then change the setting or the contexts, and wait until the published choices follow,
 * as nothing hands them a promise for that.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { afterEach, expect, test, vi } from 'vitest';
import { DockerCompatibilitySetup } from './DockerCompatibilitySetup.ts';
import { DockerConfig } from './DockerConfig.ts';
import { DockerContextHandler } from './DockerContextHandler.ts';

/**
 * Made of the extension's id, the scope `DockerCompatibility` and the key `docker.cli.context`,
 * the last two as the setup passes them to `setValue`.
 */
const CHOICES = 'velkor-desktop.docker.DockerCompatibility.docker.cli.context';

afterEach(() => vi.restoreAllMocks());

/** Two contexts, of which the default one is the current one. */
async function setUp() {
  const folder = await createTemporaryFolder();
  const api = startFakeApi({
    extensionId: 'velkor-desktop.docker',
    configuration: { 'docker.config': folder, 'docker.cli.context': 'foo' },
  });
  const handler = new DockerContextHandler(new DockerConfig());
  // Creating a context doesn't switch to it, so `default` stays current although the setting
  // already says `foo`.
  await handler.createContext({
    name: 'foo',
    metadata: { description: '' },
    endpoints: { docker: { host: 'unix:///foo.sock' } },
  });
  return {
    api,
    folder,
    choices: () => api.contextValues.get(CHOICES),
    handler,
    setup: new DockerCompatibilitySetup(handler),
    choose: (name: string) => api.changeSetting('docker.cli.context', name),
  };
}

const choicesWith = (current: string) => [
  { label: 'default (unix:///var/run/docker.sock)', value: 'default', selected: current === 'default' },
  { label: 'foo (unix:///foo.sock)', value: 'foo', selected: current === 'foo' },
];

test('offers the contexts, and switches to the one that the user chooses', async () => {
  const { setup, choices, choose } = await setUp();
  await setup.init();
  // Whatever the setting says from an earlier time.
  expect(choices()).toEqual(choicesWith('default'));

  choose('foo');
  await eventually(() => expect(choices()).toEqual(choicesWith('foo')));
});

test('follows what others do with the contexts', async () => {
  const { setup, choices, handler } = await setUp();
  await setup.init();
  // Goes past the setting, so the setup can learn of it from the handler's event alone.
  await handler.switchContext('foo');
  await handler.listContexts();
  await eventually(() => expect(choices()).toEqual(choicesWith('foo')));
});

test('tells when a switch fails, and takes the next choice', async () => {
  const { api, setup, choices, choose, folder } = await setUp();
  await setup.init();
  vi.spyOn(console, 'error').mockReturnValue();
  // Broken JSON makes the switch fail, while listing the contexts still works and takes `default`
  // as the current one.
  await writeFile(join(folder, 'config.json'), '{');
  // The choices after the failure have equal content, so only the identity of the array shows that
  // they were published again.
  const offered = choices();

  choose('foo');
  await eventually(() =>
    expect(api.callsOf('window.showErrorMessage')).toEqual([
      [
        expect.stringMatching(
          /^Unable to switch to the Docker context foo: Error parsing docker config file/,
        ),
      ],
    ]),
  );
  // Offered anew, since the page shows the choice already.
  await eventually(() => expect(choices()).not.toBe(offered));
  expect(choices()).toEqual(choicesWith('default'));

  await writeFile(join(folder, 'config.json'), '{}');
  choose('foo');
  await eventually(() => expect(choices()).toEqual(choicesWith('foo')));
});

test('follows the choices although the contexts could not be read at first', async () => {
  const { handler, setup, choices, choose } = await setUp();
  // Fails the first reading alone. `init` has subscribed before it reads, so the later choice is
  // still followed.
  vi.spyOn(handler, 'listContexts').mockRejectedValueOnce(new Error('EIO'));
  await expect(setup.init()).rejects.toThrow('EIO');
  expect(choices()).toBeUndefined();

  choose('foo');
  await eventually(() => expect(choices()).toEqual(choicesWith('foo')));
});

test('keeps the newest state when an earlier reading takes longer', async () => {
  const { handler, setup, choices, choose } = await setUp();
  const earlier = await handler.listContexts();
  const reading = Promise.withResolvers<typeof earlier>();
  // Holds back the reading of `init`, which is refresh 1; later calls reach the real method.
  vi.spyOn(handler, 'listContexts').mockReturnValueOnce(reading.promise);
  const started = setup.init();

  choose('foo');
  await eventually(() => expect(choices()).toEqual(choicesWith('foo')));
  // Refresh 1 now arrives with `default` as current, after a higher number has been published, and
  // has to be dropped.
  reading.resolve(earlier);
  await started;

  expect(choices()).toEqual(choicesWith('foo'));
});
