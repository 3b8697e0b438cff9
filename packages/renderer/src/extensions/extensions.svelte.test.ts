/*
 * Renders the extension screens in a browser and checks what they show and which calls they make,
 * with the main process replaced by the answers given to `page`. The tests write straight into the
 * module-level stores, and what one test leaves there is still there for the next. A test
 * therefore has to set the stores whose content matters to it.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { catalogExtension, extensionInfo } from '../testing/extensionRecords.ts';
import { page } from '../testing/fakePage.ts';
import { catalogExtensionInfos, isCatalogRead } from './catalog/catalogExtensionInfos.ts';
import { contributions } from './contributions.ts';
import { extensionDevelopmentFolders } from './development/extensionDevelopmentFolders.ts';
import ExtensionDetailsScreen from './ExtensionDetailsScreen.svelte';
import ExtensionsScreen from './ExtensionsScreen.svelte';
import { extensionInfos } from './extensionInfos.ts';

test('finds extensions, and shows the installed ones when it is opened again', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  extensionInfos.set([extensionInfo('kind'), extensionInfo('lima')]);
  catalogExtensionInfos.set([catalogExtension('kind'), catalogExtension('minikube')]);
  // Both catalog entries are candidates, but just `kind` is in `extensionInfos` too, so one of two
  // is filtered out.
  const screen = await render(ExtensionsScreen, { screen: 'catalog', searchTerm: 'ki is:installed' });
  await expect.element(screen.getByText('Filtered out 1 items of 2')).toBeVisible();
  await expect.element(screen.getByRole('group', { name: 'kind' })).toBeVisible();
  const installed = screen.getByRole('link', { name: 'Installed' });
  // The free word goes along to the other tab while `is:installed` is dropped: the installed list
  // would look for it as literal text.
  await expect.element(installed).toHaveAttribute('href', '/extensions?screen=installed&searchTerm=ki');

  await screen.getByRole('textbox', { name: 'search extensions' }).fill('mini');
  await expect.element(screen.getByRole('group', { name: 'minikube' })).toBeVisible();
  await screen.unmount();
  // Rendered without props, the page shows the installed list with an empty search, although the
  // catalog was searched for `mini` before. `acme.lima` proves the tab, as the catalog doesn't
  // have it.
  const again = await render(ExtensionsScreen);
  await expect.element(again.getByRole('region', { name: 'acme.lima' })).toBeVisible();
  await expect.element(again.getByRole('textbox', { name: 'search extensions' })).toHaveValue('');
});

test('what was made for Docker Desktop is deleted after a question that names it', async () => {
  // Handed out one by one: the first question is answered with `Cancel`, the second with `Delete`.
  const answers = ['Cancel', 'Delete'];
  page.answer({
    getConfigurationValue: async () => undefined,
    ddExtensionDelete: async () => {},
    showMessageBox: async () => ({ response: answers.shift() }),
  });
  extensionInfos.set([]);
  const names = { id: 'page', name: 'disks', displayName: 'Disk usage', type: 'docker' as const };
  const texts = {
    description: '',
    publisher: 'acme',
    version: '1.0',
    icon: '',
    storagePath: '',
    hostEnvPath: '',
  };
  // The page's own `id` differs from its `extensionId`, so the last check also shows which of the
  // two the deletion goes by.
  contributions.set([{ extensionId: 'acme/disks', ...names, ...texts, uiUri: '' }]);
  const screen = await render(ExtensionsScreen);
  const button = screen.getByRole('button', { name: 'Delete' });
  await button.click();
  // The question may not have been asked yet when this first runs, hence the polling and the
  // optional access to the first call.
  await expect.poll(() => vi.mocked(window.showMessageBox).mock.calls[0]?.[0].message).toMatch(/Disk usage/);
  await button.click();
  // Two clicks led to one deletion, so the cancelled question deleted nothing.
  await expect.poll(() => vi.mocked(window.ddExtensionDelete).mock.calls).toEqual([['acme/disks']]);
});

test('a double click deletes one extension, and not the next one, which moves there', async () => {
  page.answer({
    getConfigurationValue: async () => undefined,
    // Takes the extension out of the store as soon as it is called, so that the following row can
    // move under the pointer between two clicks.
    removeExtension: async id =>
      extensionInfos.update(extensions => extensions.filter(each => each.id !== id)),
  });
  // Clears the Docker Desktop extension that the test before put there, whose button would be
  // counted too.
  contributions.set([]);
  extensionInfos.set(['one', 'two', 'three'].map(name => extensionInfo(name, { state: 'stopped' })));
  const screen = await render(ExtensionsScreen);
  const button = screen.getByRole('button', { name: 'Delete' }).first();
  await button.dblClick();
  // Two of three are left: the second half of the double click has not hit the row that moved up.
  expect(get(extensionInfos)).toHaveLength(2);
  // A separate click does delete again. It is repeated until one extension is left, and the
  // polling ends there.
  await expect.poll(() => button.click().then(() => get(extensionInfos))).toHaveLength(1);
});

test('waits for the catalog before it says that there is nothing in it', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  catalogExtensionInfos.set([]);
  // The flag is shared by the module, so it is put back to the state before the catalog has
  // answered.
  isCatalogRead.set(false);
  const screen = await render(ExtensionsScreen, { screen: 'catalog', searchTerm: '' });
  // Waits until the page is there; otherwise the check for an absent text would pass on an empty
  // document.
  await expect.element(screen.getByRole('link', { name: 'Catalog' })).toBeVisible();
  const nothing = screen.getByText('No extensions in the catalog');
  await expect.element(nothing).not.toBeInTheDocument();
  isCatalogRead.set(true);
  await expect.element(nothing).toBeVisible();
});

test('a text from the catalog runs no command, that of an installed extension may', async () => {
  page.answer({
    // Both forms that can carry a command are in the text, a button and a link.
    fetchCatalogReadme: async () => '# About\n\n:button[Run]{command=acme.run} :link[Go]{command=acme.run}',
    executeCommand: async () => {},
    getUrlProtocol: async () => 'velkor-desktop',
  });
  const files = [{ assetType: 'README', data: 'https://example.com/readme' }];
  // Takes the second version of the record, to which a readme file is added below.
  const [offered] = catalogExtension('kind').versions.slice(1);
  extensionInfos.set([]);
  catalogExtensionInfos.set([catalogExtension('kind', { versions: offered && [{ ...offered, files }] })]);
  const screen = await render(ExtensionDetailsScreen, { extensionId: 'acme.kind' });
  // The labels have become one run of plain text, and clicking it must do nothing.
  await screen.getByText('Run Go').click();
  await expect.element(screen.getByRole('button', { name: 'Run' })).not.toBeInTheDocument();

  // The same screen now finds the extension among the installed ones and shows its own readme,
  // without being rendered again.
  extensionInfos.set([extensionInfo('kind', { readme: ':button[Run]{command=acme.run}' })]);
  await screen.getByRole('button', { name: 'Run' }).click();
  // Exactly one call also proves that the click on the catalog's text ran nothing.
  expect(window.executeCommand).toHaveBeenCalledExactlyOnceWith('acme.run');
});

test('of a very long text, the start is shown', async () => {
  // The repeated part alone has 20,000 times 6, that is 120,000 characters, which puts the end far
  // behind the start.
  extensionInfos.set([extensionInfo('kind', { readme: `the start\n\n${'word\n\n'.repeat(20_000)}the end` })]);
  const screen = await render(ExtensionDetailsScreen, { extensionId: 'acme.kind' });
  await expect.element(screen.getByText('the start')).toBeVisible();
  await expect.element(screen.getByText('the end')).not.toBeInTheDocument();
});

test('forgets the folders of all selected extensions, but of none that hasn’t been stopped', async () => {
  page.answer({
    // False just for `userConfirmation.bulk`, so the bulk action runs without a question that this
    // test would have to answer.
    getConfigurationValue: async name => name !== 'userConfirmation.bulk',
    untrackExtensionFolder: async () => {},
    removeExtension: async () => {},
  });
  extensionInfos.set([
    extensionInfo('one', { state: 'stopped' }),
    extensionInfo('two'),
    extensionInfo('four', { state: 'failed' }),
  ]);
  // `three` has a folder but no extension loaded from it, so together the four cover stopped, not
  // stopped, absent and failed.
  extensionDevelopmentFolders.set(
    ['one', 'two', 'three', 'four'].map(name => ({ path: `/extensions/${name}` })),
  );
  // The search term matches none of the folders, yet their rows are expected: this tab doesn't
  // filter by it.
  const screen = await render(ExtensionsScreen, { screen: 'development', searchTerm: 'kind' });
  const actions = screen.getByRole('row', { name: '/extensions/four' }).getByRole('button');
  // A failed extension can be started or stopped, but has no button to untrack its folder.
  await expect
    .poll(() => actions.elements().map(({ ariaLabel }) => ariaLabel))
    .toEqual(['Start the extension', 'Stop the extension']);
  await screen.getByRole('checkbox').first().click();
  // All rows are selected, but two qualify: `one` is stopped and `three` has no extension.
  await screen.getByTitle('Untrack 2 selected items').click();
  await expect.poll(() => window.untrackExtensionFolder).toHaveBeenCalledTimes(2);
  expect(window.untrackExtensionFolder).not.toHaveBeenCalledWith('/extensions/two');
  // For `three` there is nothing to remove, so its folder is just untracked.
  expect(window.removeExtension).toHaveBeenCalledExactlyOnceWith('acme.one');
});
