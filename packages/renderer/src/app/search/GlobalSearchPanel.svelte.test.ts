/*
 * Mounts the command palette in a browser, works it with keys and clicks, and checks what it
 * lists, where the focus lands and which calls go out through `window`. Before each test the fake
 * page gets its answers and three module-level stores are filled with commands, routes and
 * navigation entries. Those stores are shared, so a test that needs other data sets them again
 * after that. Tests that read or set the state directly keep their own GlobalSearch in a variable,
 * and the one about ranking uses it without a panel.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import { NavigationPage } from '@velkor-desktop/core-api/navigation-page';
import { get } from 'svelte/store';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import DashboardIcon from '../../icons/DashboardIcon.svelte';
import { followPage, visitList } from '../../navigation/ListVisit.svelte.ts';
import { router } from '../../navigation/Router.ts';
import MessageBoxDialog from '../../prompts/MessageBoxDialog.svelte';
import { page } from '../../testing/fakePage.ts';
import type { NavigationEntry } from '../navigationBar/NavigationEntry.ts';
import { navigationRegistry } from '../navigationBar/navigationRegistry.ts';
import { commandsInfos } from './commandsInfos.ts';
import { GlobalSearch } from './GlobalSearch.svelte.ts';
import GlobalSearchPanel from './GlobalSearchPanel.svelte';
import { navigationSearchEntries } from './navigationSearchEntries.ts';

const icon = { iconComponent: DashboardIcon };

/**
 * The single destination is called `Containers (3)` where the entry is `Containers`, so a found
 * text shows that it came from the destination. `rest` is spread last and can replace any default,
 * the destinations too.
 */
function entry(name: string, rest: Partial<NavigationEntry> = {}): NavigationEntry {
  const destinations = [{ page: NavigationPage.CONTAINERS, name: `${name} (3)`, icon }];
  return { name, link: '/x', tooltip: name, type: 'entry', counter: 0, destinations, ...rest };
}

beforeEach(() => {
  // Each placeholder equals the name of its tab, so a test can tell from the placeholder of the
  // input which tab is open.
  page.answer({
    getCommandPaletteSearchOptions: async () =>
      ['All', 'Commands', 'Documentation', 'Go to'].map(text => ({
        category: text,
        text,
        placeholder: text,
      })),
    getDocumentationItems: async () => [
      {
        id: 'd',
        name: 'C++ (old)',
        description: 'Tutorial: C++',
        url: 'https://example.com',
        category: 'Tutorial',
      },
    ],
    telemetryTrack: async () => {},
    executeCommand: async () => {},
    openExternal: async () => {},
    // A readable hash lets a test see which title went into it.
    createHash: async text => `hash of ${text}`,
  });
  // Of these three, two are offered: the one with `&&` as its condition is left out, while the one
  // without a title is listed with an empty text.
  commandsInfos.set([
    { id: 'a.start', title: 'Start: Engine' },
    { id: 'a.never', title: 'Never', enablement: '&&' },
    { id: 'a.untitled' },
  ]);
  navigationSearchEntries.set([{ routeId: 'a.view', label: 'Con view', icon: '' }]);
  // Hidden has an entry below it to show that hiding covers the whole branch: neither `Hidden (3)`
  // nor `Covered (3)` may turn up in a list.
  navigationRegistry.set([
    entry('Containers', { items: [entry('Inner')] }),
    entry('Hidden', { hidden: true, items: [entry('Covered')] }),
  ]);
});

test('F1, some letters and Enter run a command, and the field behind keeps its focus and text', async () => {
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  const screen = await render(GlobalSearchPanel, { search: new GlobalSearch(), isMac: false });
  // The text goes into the field that has the focus, and F1 then opens the palette from there.
  await userEvent.keyboard('typed>{F1}');
  await expect.element(screen.getByRole('textbox', { name: 'Command palette command input' })).toHaveFocus();
  expect(screen.getByRole('option').all()).toHaveLength(2);
  await userEvent.keyboard('eng');
  // The query is in lower case, but the mark keeps the capital of the title.
  await expect.element(screen.getByRole('option').getByRole('mark')).toHaveTextContent('Eng');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(window.executeCommand).toHaveBeenCalledExactlyOnceWith('a.start');
  // The hash is awaited before the choice is recorded, so this call can come after the dialog has
  // closed.
  await vi.waitFor(() =>
    expect(window.telemetryTrack).toHaveBeenLastCalledWith('globalSearch.itemClicked', {
      selectedTab: 'Commands',
      itemType: 'Command',
      commandHash: 'hash of Start: Engine',
    }),
  );

  // Neither the x nor Escape may reach the field behind: it gets the focus back and still holds
  // `typed>`.
  await userEvent.keyboard('{F1}x{Escape}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(document.activeElement).toBe(field);
  expect(field.value).toBe('typed>');
  field.remove();
});

test('the keyboard goes on in the page that was chosen, not in the navigation', async () => {
  const frame = document.createElement('div');
  frame.innerHTML = '<nav><a href="/images">Images</a></nav><main><h1>Containers</h1></main>';
  document.body.append(frame);
  onTestFinished(() => frame.remove());
  // The focus starts on a link to another page. Giving it back there after a choice would leave
  // the keyboard in the navigation, so the test ends on the h1 instead.
  frame.querySelector('a')?.focus();
  const screen = await render(GlobalSearchPanel, { search: new GlobalSearch(), isMac: false });
  // The second key comes before the palette does.
  for (const key of [{ key: 'F1' }, { key: 'f', ctrlKey: true }]) {
    // Both events are sent in one go, with no await between them, so that Ctrl+F arrives before
    // the palette has been drawn. They bubble, so listeners further up than the focused element
    // get them too.
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { ...key, bubbles: true }));
  }
  await expect.element(screen.getByPlaceholder('Go to')).toHaveFocus();
  // `cont` is in `Containers (3)` but not in `Con view`, so Enter has one place to open.
  await userEvent.keyboard('cont{Enter}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  await vi.waitFor(() => expect(document.activeElement).toBe(frame.querySelector('h1')));
});

test('a command that fails says why', async () => {
  // The expected error stays out of the test output, and the console gets its own method back when
  // the test ends, even if it fails.
  vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => void vi.restoreAllMocks());
  const showMessageBox = vi.fn(async () => ({}));
  const executeCommand = async () => Promise.reject(new Error('No image is selected'));
  page.answer({ showMessageBox, executeCommand });
  await render(GlobalSearchPanel, { search: new GlobalSearch(), isMac: false });
  await userEvent.keyboard('{F1}eng{Enter}');
  // The box has the title of the command and the message of the error itself, not the general
  // failure text of the item.
  await vi.waitFor(() =>
    expect(showMessageBox).toHaveBeenCalledWith(
      expect.objectContaining({ title: 'Start: Engine', message: 'No image is selected' }),
    ),
  );
});

test('each tab finds its own kind, letter for letter', async () => {
  const search = new GlobalSearch();
  const screen = await render(GlobalSearchPanel, { search, isMac: false });
  // Reads the options anew on each call, in the order shown, so that it can be polled while the
  // list changes.
  const found = () =>
    screen
      .getByRole('option')
      .all()
      .map(option => option.element().textContent?.trim());
  search.show();
  // With no query the order is places, routes, commands, documents. The empty text is the command
  // without a title.
  await expect
    .poll(found)
    .toEqual(['Containers (3)', 'Inner (3)', 'Con view', 'Start: Engine', '', 'Tutorial: C++ (old)']);
  // In a regular expression `+` and `(` have a meaning of their own, and an open bracket alone
  // would throw. Here they must match as plain characters.
  await userEvent.keyboard('c++ (');
  await expect.poll(found).toEqual(['Tutorial: C++ (old)']);
  // Shift+Tab goes back from the first tab round to the last, `Go to`, and keeps the query. Four
  // of the five characters of `c++ (` are deleted, and the `c` that is left excludes `Inner (3)`.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Backspace}{Backspace}{Backspace}{Backspace}');
  await expect.poll(found).toEqual(['Containers (3)', 'Con view']);

  // From beyond the end of a shorter list, the next one is the first.
  await userEvent.keyboard('{ArrowUp}{Control>}k{/Control}');
  await expect.poll(found).toEqual(['Tutorial: C++ (old)']);
  // The list has one item, so 7 is far past its end, and the next step has to give 0 rather than
  // 8.
  search.selected = 7;
  await userEvent.keyboard('{ArrowDown}');
  expect(search.selected).toBe(0);

  // The message quotes `nothing` and not `cnothing`: what is typed after Ctrl+K replaces the `c`
  // from before.
  await userEvent.keyboard('nothing');
  const status = screen.getByRole('dialog').getByRole('status');
  await expect.element(status.getByText("No results matching 'nothing' found")).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Browse All Documentation' })).toBeVisible();
  // With the focus on a button, the shortcut has to bring it back to the input, or the letters
  // that follow would be lost.
  screen.getByRole('button', { name: 'Browse All Documentation' }).element().focus();

  await userEvent.keyboard('{Control>}f{/Control}con');
  await expect.poll(found).toEqual(['Containers (3)', 'Con view']);
  // The visit is kept to be compared by identity at the end. Choosing the list in the palette has
  // to start another one, though a page of one container was open in between.
  const list = visitList('containers');
  followPage({ url: '/containers/1', params: { id: '1' } });
  await screen.getByRole('option', { name: 'Containers (3)' }).click();
  await vi.waitFor(() => expect(get(router).url).toBe('/containers'));
  // All three are there, whatever the list was searched for before.
  followPage({ url: '/containers', params: {} });
  expect(visitList('containers')).not.toBe(list);
});

test('the selected entry stays selected when others come and go, and no other one takes its place', async () => {
  const screen = await render(GlobalSearchPanel, { search: new GlobalSearch(), isMac: false });
  const commands = ['a', 'b', 'c'].map(id => ({ id, title: `Start ${id}` }));
  // A locator looks the option up each time it is used, so this one follows the selection.
  const selected = screen.getByRole('option', { selected: true });
  commandsInfos.set(commands);
  await userEvent.keyboard('{F1}{ArrowDown}');
  await expect.element(selected).toHaveTextContent('Start b');
  // Without `a`, the selected `b` moves from index 1 to 0. A selection kept by position would now
  // be on `c`.
  commandsInfos.set(commands.slice(1));
  await expect.poll(() => screen.getByRole('option').elements()).toHaveLength(2);
  await expect.element(selected).toHaveTextContent('Start b');
  // Now the selected command itself goes. Enter must not run `c`, which has moved into its place;
  // only after an arrow key has selected it may it run.
  commandsInfos.set(commands.slice(2));
  await userEvent.keyboard('{Enter}');
  expect(window.executeCommand).not.toHaveBeenCalled();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(window.executeCommand).toHaveBeenCalledExactlyOnceWith('c');
});

test('puts what is named so first', async () => {
  // All four contain the query, and case doesn't count. The two that begin with it as a whole name
  // come first, in their given order; then the one that has it whole further in; `shop-db-10` is
  // last, though it begins with the query, because the name goes on with a 0.
  const names = ['u1-shop-db-1 on Docker', 'shop-db-10', 'shop-db-1 on Velkor', 'shop-db-1'];
  const destinations = names.map(name => ({
    ...{ page: NavigationPage.CONTAINERS, icon },
    name: `Container: ${name}`,
  }));
  navigationRegistry.set([entry('Containers', { destinations })]);
  const search = new GlobalSearch();
  search.search('Shop-db-1');
  expect(search.items.map(({ text }) => text.replace('Container: ', ''))).toEqual([
    'shop-db-1 on Velkor',
    'shop-db-1',
    'u1-shop-db-1 on Docker',
    'shop-db-10',
  ]);
});

test('shows names to their ends, where those of a company differ', async () => {
  // The repeated part alone is 96 characters long, and what sets such names apart comes after it.
  const name = `Image: registry.example.com/${'company/'.repeat(12)}checkout:2.14.1 on Docker`;
  navigationRegistry.set([entry('Images', { destinations: [{ page: NavigationPage.IMAGES, icon, name }] })]);
  const screen = await render(GlobalSearchPanel, { search: new GlobalSearch(), isMac: false });
  await userEvent.keyboard('{F1}{Control>}f{/Control}');
  const text = screen.getByText(name);
  await expect.element(text).toBeVisible();
  // A text that is cut off counts as visible too. Equal widths show that nothing of it runs out of
  // its box.
  expect(text.element().scrollWidth).toBe(text.element().clientWidth);
});

test('waits for the list of documents before it says that there is none', async () => {
  // The request stays open until the test resolves it, so the state in between can be checked
  // without a race.
  const documents = Promise.withResolvers<[]>();
  page.answer({ getDocumentationItems: () => documents.promise });
  const screen = await render(GlobalSearchPanel, { search: new GlobalSearch(), isMac: false });
  await userEvent.keyboard('{F1}{Control>}k{/Control}');
  await expect.element(screen.getByPlaceholder('Documentation')).toBeVisible();
  expect(screen.getByText(/^No results/).elements()).toEqual([]);
  documents.resolve([]);
  await expect.element(screen.getByText(/^No results/)).toBeVisible();
});

test('a question over the palette is answered first; over one that was there before, the palette opens', async () => {
  page.answer({ sendShowMessageBoxOnSelect: async () => {}, getUrlProtocol: async () => '' });
  await render(MessageBoxDialog);
  const screen = await render(GlobalSearchPanel, { search: new GlobalSearch(), isMac: false });
  const ask = (id: number) =>
    page.send('showMessageBox:open', { id, title: 'Sure?', message: '', buttons: ['Yes'] });
  const palette = screen.getByRole('dialog', { name: 'Command palette' });
  await userEvent.keyboard('{F1}');
  await expect.element(palette).toBeVisible();
  // The question comes while the palette is open and takes the focus from it.
  ask(1);
  const yes = screen.getByRole('button', { name: 'Yes' });
  await expect.element(yes).toHaveFocus();
  // Keys that were meant for the palette don't count.
  await yes.hover();
  // F1 does nothing to the question, and Enter answers it with its first button, index 0, instead
  // of running the selected command.
  await userEvent.keyboard('{F1}{Enter}');
  await vi.waitFor(() =>
    expect(window.sendShowMessageBoxOnSelect).toHaveBeenCalledExactlyOnceWith(1, 0, undefined),
  );
  // The palette was still open under the question, so it takes this Escape.
  await userEvent.keyboard('{Escape}');
  await expect.element(palette).not.toBeInTheDocument();
  // The other way round: the question is there first, F1 opens the palette over it, and closing
  // the palette gives the focus back to the button.
  ask(2);
  await expect.element(yes).toHaveFocus();
  await yes.hover();
  await userEvent.keyboard('{F1}');
  await expect.element(palette).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(yes).toHaveFocus();
  expect(window.executeCommand).not.toHaveBeenCalled();
});
