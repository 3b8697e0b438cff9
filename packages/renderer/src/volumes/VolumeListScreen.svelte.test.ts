/*
 * Renders the volumes list in a browser and checks what reaches the engines when volumes are
 * deleted or pruned. Each test puts records into the shared store through `publish`, sets the
 * bridge's replies with `page.answer`, and then clicks as a user would. Results are read from the
 * calls made on `window`, from the message boxes and from the store. The search pattern, the
 * engines and the default answers are set anew before each test, but the volumes are not, so each
 * test publishes its own.
 */
import '../testing/fakePage.ts';
import type { VolumeInfo } from '@velkor-desktop/core-api/volume-info';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import VolumeListScreen from './VolumeListScreen.svelte';
import { VolumeUtils } from './VolumeUtils.ts';
import { volumeListInfos, volumeSearchPattern } from './volumeListInfos.ts';

const volumeUtils = new VolumeUtils();

/**
 * Sends raw engine records through the real conversion, so that `status` and the sizes are derived
 * and not set by hand. By default a volume is local, unused, of unknown size and on `docker.a`.
 * The spread is shallow: a test that gives `UsageData` replaces both of its fields.
 */
function publish(...volumes: Partial<VolumeInfo>[]): void {
  const records = volumes.map(volume =>
    volumeUtils.toVolumeInfoUI({
      ...{ Name: 'data', Driver: 'local', Mountpoint: '/', Scope: 'local', Labels: {}, Options: null },
      ...{ engineId: 'docker.a', engineName: 'Docker', containersUsage: [] },
      UsageData: { RefCount: 0, Size: -1 },
      ...volume,
    }),
  );
  volumeListInfos.set(records);
}

beforeEach(() => {
  volumeSearchPattern.set('');
  const context = (name: string) => containerConnectionInfo({ name, displayName: name });
  providerInfos.set([providerInfo({ containerConnections: [context('a'), context('b')] })]);
  page.answer({
    getContributedMenus: async () => [],
    getConfigurationValue: async () => true,
    // Presses the first button of a question, which for a deletion is the one that agrees.
    showMessageBox: async ({ buttons }) => ({ response: String(buttons?.[0]) }),
  });
});

test('what is deleted is what the question counts: the selected rows that are shown', async () => {
  publish({ Name: 'one' }, { Name: 'two' }, { Name: 'one', engineId: 'docker.b' });
  const marked: string[] = [];
  // Looks at the store while the engine is being asked, as the status is `DELETING` during that
  // call. The engine ids are noted because two of the volumes share the name `one`.
  const removeVolume = vi.fn(async () => {
    const deleted = get(volumeListInfos).filter(({ status }) => status === 'DELETING');
    marked.push(...deleted.map(({ engineId }) => engineId));
  });
  page.answer({ removeVolume, pruneVolumes: async () => ({ VolumesDeleted: [], SpaceReclaimed: 0 }) });
  const screen = await render(VolumeListScreen);
  await screen.getByTitle('Toggle all').click();
  // The dot stands for one sign, so the locator fits any count from 0 to 9.
  const selected = screen.getByRole('status').filter({ hasText: /^On . selected items/ });
  await expect.element(selected).toHaveTextContent('On 3 selected items.');
  volumeSearchPattern.set('nothing has this name');
  await expect.element(selected).not.toBeInTheDocument();
  volumeSearchPattern.set('');
  // One more toggle gives three selected rows again, so the rows that the search hid did not stay
  // selected.
  await screen.getByTitle('Toggle all').click();
  await expect.element(selected).toHaveTextContent('On 3 selected items.');

  // Narrowing the list to environment `b` leaves one of the three selected rows in view, so the
  // delete button has to count 1.
  await screen.getByRole('group', { name: 'Environment' }).getByRole('button').first().click();
  await screen.getByRole('button', { name: 'b', exact: true }).click();
  await screen.getByTitle('Delete 1 selected items').click();
  await expect.poll(() => removeVolume.mock.calls).toEqual([['docker.b', 'one']]);
  expect(marked).toEqual(['docker.b']);
  expect(vi.mocked(window.showMessageBox).mock.calls[0]?.[0]).toMatchObject({
    title: 'Delete Volumes?',
    message: 'Are you sure you want to delete 1 volume?',
  });

  // The list is still narrowed to `b`, so only `docker.b` may be pruned.
  page.answer({ showMessageBox: async () => ({ response: 'Prune' }) });
  await screen.getByRole('button', { name: 'Prune' }).click();
  await expect.poll(() => vi.mocked(window.pruneVolumes).mock.calls).toEqual([['docker.b']]);
});

test('"Prune" names the volumes that engines would remove, also those that a search hides', async () => {
  const machine = containerConnectionInfo({ name: 'm', type: 'velkor' });
  providerInfos.set([
    providerInfo({ containerConnections: [containerConnectionInfo({ name: 'a' })] }),
    providerInfo({ id: 'velkor', name: 'Velkor', containerConnections: [machine] }),
  ]);
  // A `RefCount` above 0 makes the status `USED`, which keeps this volume out of the prune list.
  const busy = { Name: 'busy', UsageData: { RefCount: 1, Size: -1 } };
  // Docker keeps a volume with options, so this one is not listed there; the same volume on the
  // `velkor` engine is.
  const share = { Name: 'share', Options: { type: 'nfs' } };
  const machineShare = { ...share, engineId: 'velkor.m', engineName: 'Velkor' };
  // The 64 zeros look like a name the engine generated, so this volume is sorted behind the named
  // ones.
  const others = ['0'.repeat(64), 'shop_db', 'a', 'b', 'c', 'd', 'e'].map(Name => ({ Name }));
  publish(busy, share, { Name: 'cloud', Driver: 'cloud' }, machineShare, ...others);
  const screen = await render(VolumeListScreen);
  const prune = async () => {
    await screen.getByRole('button', { name: 'Prune' }).click();
    return vi.mocked(window.showMessageBox).mock.lastCall?.[0].message;
  };
  // The row has to be seen first; otherwise its absence after the search could just mean that the
  // list was not rendered yet.
  await expect.element(screen.getByRole('row', { name: 'cloud' })).toBeVisible();
  volumeSearchPattern.set('busy');
  await expect.element(screen.getByRole('row', { name: 'cloud' })).not.toBeInTheDocument();
  // The only row shown belongs to Docker, so the question is about Docker alone. Without `busy`,
  // `share` and `cloud`, seven of its volumes remain: `a` to `e` are named, while `shop_db` and
  // the generated name are the 2 others.
  expect(await prune()).toBe(
    'This action will prune all unused volumes from the Docker engine, with the data of a, b, c, d, e, and 2 others.',
  );
  publish({ Name: 'data' }, share, machineShare);
  volumeSearchPattern.set('share');
  await expect.element(screen.getByRole('row', { name: 'share' }).first()).toBeVisible();
  // Rows of both engines are shown now, so both are pruned and each name carries its engine.
  // `data` is named although the search hides it.
  expect(await prune()).toContain(', with the data of data on Docker and share on Velkor.');
});

// The three titles stand for the three ways to remove something: from a row, by selection and by
// pruning.
test.each(['Delete Volume', 'Delete 1 selected items', 'Remove unused volumes'])(
  '"%s" spares the engine that has taken the place of another during the question',
  async title => {
    publish({ Name: 'data' });
    const changes = { removeVolume: vi.fn(async () => {}), pruneVolumes: vi.fn() };
    // While the question is open, connection `a` is replaced by one of the same name with another
    // `registrationId`, so a comparison by name alone would not notice the change.
    const showMessageBox = vi.fn(async ({ buttons = [] }: { buttons?: readonly unknown[] }) => {
      const moved = containerConnectionInfo({ name: 'a', registrationId: '1' });
      providerInfos.set([providerInfo({ containerConnections: [moved] })]);
      return { response: String(buttons.find(button => button !== 'Cancel')) };
    });
    page.answer({ ...changes, showMessageBox });
    const screen = await render(VolumeListScreen);
    await screen.getByTitle('Toggle all').click();
    await screen.getByTitle(title).click();
    // The second box is the refusal. Once it is there the action has been decided, so the two
    // checks below do not run too early.
    await expect
      .poll(() => showMessageBox.mock.calls[1]?.[0])
      .toMatchObject({ message: expect.stringContaining('is another engine by now') });
    expect(changes.removeVolume).not.toHaveBeenCalled();
    expect(changes.pruneVolumes).not.toHaveBeenCalled();
  },
);

test('a volume in use stays; one that the engine keeps says why and is as before', async () => {
  publish({ Name: 'used', UsageData: { RefCount: 1, Size: -1 } }, { Name: 'kept' });
  page.answer({
    removeVolume: async () => {
      throw new Error('volume is in use <b>');
    },
  });
  const screen = await render(VolumeListScreen);
  const row = (name: string) => screen.getByRole('row', { name, exact: true });
  // Without a button and with its checkbox disabled, a volume in use can be deleted neither alone
  // nor by selection.
  expect(row('used').getByRole('button', { name: 'Delete Volume' }).elements()).toHaveLength(0);
  await expect.element(row('used').getByRole('checkbox')).toBeDisabled();

  await row('kept').getByRole('button', { name: 'Delete Volume' }).click();
  await expect.poll(() => vi.mocked(window.showMessageBox).mock.calls).toHaveLength(2);
  expect(vi.mocked(window.showMessageBox).mock.calls[1]?.[0]).toMatchObject({
    title: 'Delete Volume Failed',
    message: expect.stringContaining('volume is in use'),
  });
  // `kept` was marked `DELETING` during the call and has to be back at `UNUSED` after the failure.
  expect(get(volumeListInfos).map(({ status }) => status)).toEqual(['USED', 'UNUSED']);
});

test('a name of any signs is found, and leads to its own page', async () => {
  publish({ Name: 'a/b?c' }, { Name: 'other' });
  const screen = await render(VolumeListScreen);
  await userEvent.fill(screen.getByLabelText('search volumes'), 'a/b');
  await expect.element(screen.getByRole('row', { name: 'other' })).not.toBeInTheDocument();
  await screen.getByRole('button', { name: 'a/b?c' }).click();
  // Unencoded, the slash would split the path and the question mark would begin a query. Encoded,
  // `a/b?c` stays one segment in front of the engine id.
  expect(get(router).path).toBe('/volumes/a%2Fb%3Fc/docker.a/summary');
});
