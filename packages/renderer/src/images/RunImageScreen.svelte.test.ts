/*
 * Tests the form that creates a container from an image, reached through the real routes and with
 * a faked bridge. beforeEach sets the stores and the usual answers, a test replaces those it
 * needs, and show() opens the form. Most tests fill in fields, press a button and compare the
 * options that the bridge received, which are collected in "created". Others look at what keeps
 * the user from creating anything: names and ports that are taken, rows that are half filled in,
 * and errors of the engine.
 */
import '../testing/fakePage.ts';
import type { ContainerCreateOptions } from '@velkor-desktop/core-api/container-create-options';
import type { EngineImageInfo, ImageInspectInfo } from '@velkor-desktop/core-api/image-info';
import type { NetworkInfo } from '@velkor-desktop/core-api/network-info';
import { get } from 'svelte/store';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-svelte';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { containersInfos } from '../containers/containersInfos.ts';
import { getTabUrl } from '../navigation/getTabUrl.ts';
import { router } from '../navigation/Router.ts';
import { routeForPage } from '../navigation/routeForPage.ts';
import { secretsInfo } from '../secrets/secretsInfo.ts';
import { page } from '../testing/fakePage.ts';
import RouteTableFrame from '../testing/RouteTableFrame.svelte';
import { sampleContainer } from '../testing/sampleContainer.ts';
import { VolumeUtils } from '../volumes/VolumeUtils.ts';
import { volumeListInfos } from '../volumes/volumeListInfos.ts';
import { imagesInfos } from './imagesInfos.ts';

const engine = { engineId: 'docker.default', engineName: 'Docker', engineType: 'docker' } as const;
const image: EngineImageInfo = {
  ...engine,
  Id: 'sha256:123',
  Digest: '',
  RepoTags: ['web:1'],
  Created: 1,
  Size: 1,
  isManifest: false,
};

/** Only what the screen reads of the engine's long records, as they come over the bridge. */
const inspectInfo = (engineType: string): ImageInspectInfo =>
  JSON.parse(
    JSON.stringify({ ...engine, engineType, Config: { ExposedPorts: { '80/tcp': {}, '443/tcp': {} } } }),
  );
/**
 * The id differs from the name, so a test can see which of the two is sent to the engine.
 */
const network = (Name: string, engineId: string = engine.engineId): NetworkInfo =>
  JSON.parse(JSON.stringify({ ...engine, engineId, Id: `id of ${Name}`, Name, Containers: {} }));

const containerUtils = new ContainerUtils();
/**
 * The options of each container that the usual fake was asked for. Tests that replace the fake
 * fill it themselves or leave it empty.
 */
let created: ContainerCreateOptions[];

/**
 * The route's parameters tell the screen which image to load, so the stores and answers that a
 * test needs have to be set before this call.
 */
async function show() {
  const { Id: id, engineId } = image;
  router.goto(routeForPage({ page: 'image-run', parameters: { id, engineId, tag: 'web:1' } }));
  const screen = await render(RouteTableFrame);
  return { screen, name: screen.getByLabelText('Container Name') };
}

beforeEach(() => {
  created = [];
  imagesInfos.set([image]);
  containersInfos.set([]);
  secretsInfo.set([]);
  page.answer({
    getImageInspect: async () => inspectInfo('docker'),
    // Gives the wanted port, but none below 9000: 80 leads to 9000, and 9001 to itself.
    getFreePort: async (start = 0) => Math.max(Number(start), 9000),
    // On this machine 9100 is the one port in use.
    isFreePort: async port => {
      if (Number(port) === 9100) throw new Error('Port 9100 is already in use.');
      return true;
    },
    // The first network belongs to another engine and must not be offered, although the bridge
    // lists it.
    listNetworks: async () => [network('other', 'docker.other'), network('shop'), network('bridge')],
    listContainers: async () => [],
    createAndStartContainer: async (engineId, options) => {
      created.push(options);
      const State = options.start ? 'running' : 'created';
      const container = sampleContainer({ Id: 'c1', State, Names: [`/${options.name}`] });
      // The container gets into the store while the call is still pending, as its name would in
      // the field.
      containersInfos.set([containerUtils.getContainerInfoUI(container)]);
      // Engines tell of it before they answer, and its name is not to be called taken then.
      await new Promise(requestAnimationFrame);
      // Throwing makes the creation fail, so a test that waits for the container's page notices
      // the false message.
      if (document.body.textContent.includes('already exists'))
        throw new Error('Its own name is called taken');
      return { engineId, id: 'c1' };
    },
    telemetryPage: async () => {},
  });
});

// Takes the screen away before the next beforeEach sets the stores, so that no old form reacts to
// them.
afterEach(cleanup);

test('an image that was pulled a moment ago is waited for', async () => {
  // Holds the list back, which leaves the screen without its image until the test resolves it.
  const listed = Promise.withResolvers<EngineImageInfo[]>();
  page.answer({ listImages: () => listed.promise });
  imagesInfos.set([]);
  const { screen, name } = await show();
  await expect.element(screen.getByText('Create a container from image')).toBeVisible();
  // The engine can not be asked about an image that is not known yet.
  expect(window.getImageInspect).not.toHaveBeenCalled();
  listed.resolve([image]);
  await expect.element(name).toBeVisible();
  await expect
    .element(screen.getByRole('heading', { name: 'Create a container from image web:1' }))
    .toBeVisible();
});

test('what is set on one tab is still set after another, and all of it is asked of the engine', async () => {
  const { screen, name } = await show();
  await name.fill('mine');
  await screen.getByRole('button', { name: 'Add environment variable after index 0' }).click();
  // No field is clicked first, so the new row has to take the focus, and Tab has to lead from the
  // name to the value.
  await userEvent.keyboard('COLOUR{Tab}blue');
  // The tabs are routes, so this leaves the first tab and its fields behind.
  router.goto(getTabUrl(get(router).path, 'networking'));
  await screen.getByText('Creates a network stack on the default bridge (default)').click();
  await screen.getByRole('button', { name: 'User-defined network' }).click();
  // "bridge" is shown as the choice although "shop" comes before it in the list.
  await expect.element(screen.getByText('bridge (used by 0 containers)')).toBeVisible();
  // Without "exact" the name would fit "Create and start" too.
  await screen.getByRole('button', { name: 'Create', exact: true }).click();

  await expect.poll(() => get(router).path).toBe('/containers/c1/summary');
  // Carries values from both tabs. The image's two ports have got different free ones, 9000 and
  // 9001, and the network goes by its id.
  expect(created).toMatchObject([
    {
      name: 'mine',
      Env: ['COLOUR=blue'],
      HostConfig: {
        NetworkMode: 'id of bridge',
        PortBindings: { '80/tcp': [{ HostPort: '9000' }], '443/tcp': [{ HostPort: '9001' }] },
      },
      start: false,
    },
  ]);
});

// The usual fake does the checking: it lists the container before it answers, and throws if the
// page then calls the name taken.
test('a name is not called taken by the container that is just being created with it', async () => {
  const { screen, name } = await show();
  await name.fill('mine');
  await screen.getByRole('button', { name: 'Create and start' }).click();
  await expect.poll(() => get(router).path).toContain('/containers/c1');
});

// Each case passes one argument, the list of warnings that are to reach the user: none, or one.
test.each([[[]], [['Published ports are discarded']]])(
  'of what the engine ignores, the user hears of %j, but not of the image’s platform',
  async told => {
    // Stands first among the engine's warnings in both cases, so one that comes after it must
    // still be told.
    const platform = "The requested image's platform (linux/amd64) does not match the detected host platform";
    const addNotification = vi.fn(async () => {});
    page.answer({
      addNotification,
      createAndStartContainer: async engineId => {
        const container = sampleContainer({ Id: 'c1', Names: ['/mine'] });
        containersInfos.set([containerUtils.getContainerInfoUI(container)]);
        return { engineId, id: 'c1', warnings: [platform, ...told] };
      },
    });
    const { screen } = await show();
    await screen.getByRole('button', { name: 'Create and start' }).click();
    await expect.poll(() => get(router).path).toContain('/containers/c1');
    const notifications = told.map(text => ({
      extensionId: 'core',
      type: 'warn',
      title: `Container mine: ${text}`,
    }));
    // Flattening leaves the arguments of the calls. An empty list therefore says that there was no
    // call at all.
    expect(addNotification.mock.calls.flat()).toEqual(notifications);
  },
);

test('a name or a port that is taken can not be used', async () => {
  // The second container has its name on another engine, so that name is still free on this one.
  const taken = [
    sampleContainer({ Names: ['/web'], Ports: [{ PrivatePort: 80, PublicPort: 9200, Type: 'tcp' }] }),
    sampleContainer({ Names: ['/elsewhere'], engineId: 'docker.other' }),
  ];
  containersInfos.set(taken.map(container => containerUtils.getContainerInfoUI(container)));
  const { screen, name } = await show();
  const create = screen.getByRole('button', { name: 'Create and start' });
  await name.fill('web');
  await expect.element(name).toHaveAccessibleDescription(/^The name web already exists\./);
  await expect.element(create).toBeDisabled();
  await name.fill('elsewhere');
  await expect.element(create).toBeEnabled();

  const port = screen.getByPlaceholder('Enter value for port 80/tcp');
  // One is taken on this machine, the other by a container of an engine that may be elsewhere.
  for (const [busy, unchecked] of [
    ['9100', '9100-9101'],
    ['9200', ''],
  ] as const) {
    // The mark belongs to the text in the field: once a range or nothing stands there, the refusal
    // of the single port must go and the button must work again.
    await port.fill(busy);
    await expect.element(port).toHaveAccessibleDescription(`Port ${busy} is already in use.`);
    await expect.element(create).toBeDisabled();
    await port.fill(unchecked);
    await expect.element(create).toBeEnabled();
  }

  // Whoever goes on to the next field at once still hears of the first.
  await screen.getByRole('button', { name: 'Add custom port mapping' }).click();
  // The next field is filled without waiting for the check of this port, whose result must still
  // arrive.
  await port.fill('9100');
  await screen.getByLabelText('host port').fill('9300');
  await expect.element(port).toHaveAccessibleDescription('Port 9100 is already in use.');
});

// The same refusal by the bridge counts on one engine and is passed over on the other.
test.each([
  ['docker', ''],
  ['velkor', 'The port must be greater than 1024.'],
])('on a %s engine, the refusal of port 80 is "%s"', async (engineType, refusal) => {
  // A container of the engine already publishes 443, which has to be noticed on both engines.
  const Ports = [{ PrivatePort: 443, PublicPort: 443, Type: 'tcp' }];
  containersInfos.set([containerUtils.getContainerInfoUI(sampleContainer({ Ports }))]);
  page.answer({
    getImageInspect: async () => inspectInfo(engineType),
    // Refuses 443 as well, being below 1024, yet the message expected for it is the one about its
    // use. So the ports of known containers take precedence over this answer.
    isFreePort: async port => {
      if (Number(port) < 1024) throw new Error('The port must be greater than 1024.');
      return true;
    },
  });
  const { screen } = await show();
  const port = screen.getByPlaceholder('Enter value for port 80/tcp');
  await port.fill('443');
  await expect.element(port).toHaveAccessibleDescription('Port 443 is already in use.');
  await port.fill('80');
  await expect.element(port).toHaveAccessibleDescription(refusal);
  const create = screen.getByRole('button', { name: 'Create', exact: true });
  // With a refusal there is nothing to click, and the list of created containers has to stay
  // empty.
  await (refusal ? expect.element(create).toBeDisabled() : create.click());
  const PortBindings = { '80/tcp': [{ HostPort: '80' }] };
  await expect.poll(() => created).toMatchObject(refusal ? [] : [{ HostConfig: { PortBindings } }]);
});

test('rows that are half filled in are marked, and no container is made without them', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // Restores the console even if an expectation fails before the end of the test.
  onTestFinished(() => log.mockRestore());
  const volume = { Name: 'data', Driver: 'local', Mountpoint: '/', Scope: 'local', containersUsage: [] };
  const UsageData = { RefCount: 0, Size: -1 };
  volumeListInfos.set([new VolumeUtils().toVolumeInfoUI({ ...engine, ...volume, UsageData })]);
  const { screen } = await show();
  const create = screen.getByRole('button', { name: 'Create', exact: true });
  // Opens the choice of what is mounted, to change the row from a path on the host to a volume.
  await screen.getByRole('button', { name: 'Host path' }).click();
  await screen.getByRole('button', { name: 'Existing volume' }).click();
  // This and the next rows get one half each: a path without a volume, a container port without a
  // host port, and a value without a name.
  await screen.getByLabelText('Path inside the container 0').fill('/data');
  await screen.getByRole('button', { name: 'Add custom port mapping' }).click();
  await screen.getByLabelText('container port').fill('8080');
  await screen.getByPlaceholder('Value (leave blank for empty)').fill('blue');
  const marks = ['volume', 'host port', 'name of the variable'].map(part =>
    screen.getByText(`The ${part} is missing`),
  );
  // Nobody is to be told of a missing half while still typing, so the marks wait for the first
  // attempt to create.
  for (const mark of marks) await expect.element(mark).not.toBeInTheDocument();
  await create.click();
  for (const mark of marks) await expect.element(mark).toBeVisible();
  expect(created).toEqual([]);

  await screen.getByRole('button', { name: 'Select a volume' }).click();
  await screen.getByRole('button', { name: 'data' }).click();
  await screen.getByLabelText('host port').fill('9300');
  await screen.getByPlaceholder('Name', { exact: true }).fill('COLOUR');
  // Each mark goes as soon as its half is there, without another attempt.
  for (const mark of marks) await expect.element(mark).not.toBeInTheDocument();
  router.goto(getTabUrl(get(router).path, 'networking'));
  // A host name without an address, on a tab that is then left.
  await screen.getByPlaceholder('Hostname').fill('db');
  router.goto(getTabUrl(get(router).path, 'basic'));
  await create.click();
  // The incomplete row is out of sight, so the message has to name the tab where it is.
  await expect.element(screen.getByText('IP address (Networking tab)', { exact: false })).toBeVisible();
  expect(created).toEqual([]);

  router.goto(getTabUrl(get(router).path, 'networking'));
  await screen.getByPlaceholder('IP Address').last().fill('10.0.0.1');
  await create.click();
  // A port that the user adds is passed on as typed, without the "/tcp" that the image's own ports
  // have.
  const PortBindings = { '8080': [{ HostPort: '9300' }] };
  await expect
    .poll(() => created)
    .toMatchObject([
      {
        Env: ['COLOUR=blue'],
        HostConfig: { Binds: ['data:/data'], PortBindings, ExtraHosts: ['db:10.0.0.1'] },
      },
    ]);
});

// An engine may read "shop" as the name of a volume, so only full paths are accepted, in the Unix
// or the Windows form.
test.each([
  ['shop', 0],
  ['/shop', 1],
  ['C:\\shop', 1],
])('of "%s" as host path %i containers are made', async (path, count) => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => log.mockRestore());
  const { screen } = await show();
  await screen.getByLabelText('Host path 0').fill(path);
  await screen.getByLabelText('Path inside the container 0').fill('/data');
  await screen.getByRole('button', { name: 'Create', exact: true }).click();
  const refusal = screen.getByText('The full path on the host is missing');
  // Either a container or a refusal, never both: "shop" gives [0, 1] and "/shop" gives [1, 0].
  // Polling the pair waits for whichever comes.
  await expect.poll(() => [created.length, refusal.elements().length]).toEqual([count, 1 - count]);
});

test('a variable’s name has no "=", and a double click takes one row', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => log.mockRestore());
  const { screen } = await show();
  await screen.getByRole('button', { name: 'Add environment variable after index 0' }).click();
  // Typed into the field of the name, where "=" would blur the line between name and value in
  // "A=1".
  await userEvent.keyboard('A=1');
  await screen.getByRole('button', { name: 'Add environment variable after index 1' }).click();
  await userEvent.keyboard('B');
  // The rows are an empty one, "A=1" and "B". After the first click "A=1" moves up under the
  // pointer, and the second click must not delete it.
  await screen.getByRole('button', { name: 'Delete environment variable at index 0' }).dblClick();
  const create = screen.getByRole('button', { name: 'Create', exact: true });
  await create.click();
  await expect.element(screen.getByText('The name without "=" is missing')).toBeVisible();
  expect(created).toEqual([]);

  await screen.getByPlaceholder('Name', { exact: true }).first().fill('A');
  await create.click();
  // Both remaining rows are here. An empty value is allowed and leaves the "=" at the end.
  await expect.poll(() => created).toMatchObject([{ Env: ['A=', 'B='] }]);
});

test('a host path that will be created says so, as long as it is in the field', async () => {
  // Only the misspelt path is one that the engine would create.
  page.answer({ createsHostPath: async (_engineId, path) => path === '/home/me/shpo' });
  const { screen } = await show();
  const path = screen.getByLabelText('Host path 0');
  const note = screen.getByText('an empty folder will be created', { exact: false });
  await path.fill('/home/me/shpo');
  await expect.element(note).toBeVisible();
  await path.fill('/home/me/shop');
  await expect.element(note).not.toBeInTheDocument();
  // Waits until the second path has been asked about, as the note could come back with that
  // answer. Hence the same check before and after.
  await expect.poll(() => vi.mocked(window.createsHostPath).mock.lastCall?.[1]).toBe('/home/me/shop');
  await expect.element(note).not.toBeInTheDocument();
});

test('a row of ports is published as a range, or not at all', async () => {
  // Twenty ports in a row, from 5000/tcp to 5019/tcp, which the form joins in one field.
  const ports = Array.from({ length: 20 }, (_, offset) => [`${5000 + offset}/tcp`, {}]);
  page.answer({
    getImageInspect: async () => {
      const info = inspectInfo('docker');
      return { ...info, Config: { ...info.Config, ExposedPorts: Object.fromEntries(ports) } };
    },
    // The end is included: 20 ports from 5000 give "5000-5019".
    getFreePortRange: async (count, start = 0) => `${start}-${start + count - 1}`,
  });
  const { screen } = await show();
  const range = screen.getByPlaceholder('Enter value for port 5000-5019/tcp');
  await expect.element(range).toHaveValue('5000-5019');
  // An empty field stands for not publishing any port of the range.
  await range.fill('');
  await screen.getByRole('button', { name: 'Create', exact: true }).click();
  await expect.poll(() => created).toMatchObject([{ HostConfig: { PortBindings: {} } }]);
});

test('after a failure the form is as it was, and shows why; the log has no line of an environment file', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => log.mockRestore());
  page.answer({
    // A container that stayed would keep the name.
    createAndStartContainer: async (_engineId, _options, removesUnstarted) => {
      // The text tells which flag arrived, so "No such image" below shows that the form asked for
      // the removal of a container that did not start.
      throw new Error(removesUnstarted ? 'No such image' : 'The name is taken');
    },
  });
  const { screen, name } = await show();
  const create = screen.getByRole('button', { name: 'Create and start' });
  await name.fill('mine');
  await create.click();
  await expect.element(screen.getByLabelText('createError')).toHaveTextContent('No such image');
  await expect.element(name).toHaveValue('mine');
  expect(log).toHaveBeenCalledWith('Error while creating container', expect.any(Error));

  // This error quotes a line of the environment file. The user may see it in the form, but it must
  // not get into the log.
  page.answer({ createAndStartContainer: () => Promise.reject(new Error('Found MIIEvQIBADANBg')) });
  await screen.getByLabelText('environmentFile.0').fill('/home/me/.ssh/id_rsa');
  await create.click();
  await expect.element(screen.getByLabelText('createError')).toHaveTextContent('Found MIIEvQIBADANBg');
  // The second failure is logged too, just without the quoted text.
  expect(log).toHaveBeenCalledTimes(2);
  expect(log.mock.lastCall?.map(String).join()).not.toContain('MIIEvQIBADANBg');
});

test('secrets are offered by the Velkor engine alone, once it has some', async () => {
  page.answer({
    getImageInspect: async () => inspectInfo('velkor'),
    // Keeps the options and then fails, as the test needs no container and no page to go to.
    createAndStartContainer: async (_engineId, options) => {
      created.push(options);
      throw new Error('No more than the options matters here');
    },
  });
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const { screen } = await show();
  const add = screen.getByRole('button', { name: 'Add secret mapping' });
  // There are no secrets yet, so there is nothing to map.
  await expect.element(add).toBeDisabled();
  // The first one belongs to another engine. The new row has to start with "db-config", since the
  // test never picks a secret.
  secretsInfo.set([
    { ...engine, engineId: 'velkor.other', Id: '1', Name: 'foreign' },
    { ...engine, Id: '2', Name: 'db-config' },
  ]);
  await add.click();
  await screen.getByPlaceholder('Path inside the container').last().fill('/etc/db.conf');
  await screen.getByRole('button', { name: 'Create', exact: true }).click();
  await expect.poll(() => created[0]?.Secrets).toEqual([{ Source: 'db-config', Target: '/etc/db.conf' }]);
  log.mockRestore();
});

test('leads to the reason of a failure each time', async () => {
  // A plain spy still lets the page scroll and only counts the calls.
  const scrollIntoView = vi.spyOn(Element.prototype, 'scrollIntoView');
  onTestFinished(() => scrollIntoView.mockRestore());
  const log = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => log.mockRestore());
  const { screen } = await show();
  // Two host ports for a single port of the container, which the form refuses when the user
  // presses Create.
  await screen.getByPlaceholder('Enter value for port 80/tcp').fill('9000-9001');
  // The second attempt fails for the same reason, so the message does not change, and the page
  // must scroll to it nevertheless.
  for (const times of [1, 2]) {
    await screen.getByRole('button', { name: 'Create', exact: true }).click();
    await expect.poll(() => scrollIntoView).toHaveBeenCalledTimes(times);
  }
  await expect.element(screen.getByText('range 80/tcp is not valid', { exact: false })).toBeVisible();
});
