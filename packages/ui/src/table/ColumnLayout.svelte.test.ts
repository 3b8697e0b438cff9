/*
 * Drives the column layout through a real table and a mocked storage: what is loaded decides which
 * columns appear, and each change made in the control must reach the storage. Every test starts
 * with the storage in place, since the table asks for its layout when it is shown. Results are
 * read from the header cells and from the arguments of the storage's calls. Failures of load, save
 * and reset are covered as well, and so is a table that is gone before its layout arrives.
 */
import '../theme.css';
import { flushSync } from 'svelte';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { Column } from './Column.svelte.ts';
import { Row } from './Row.ts';
import Table from './Table.svelte';
import {
  type StoredItem,
  type TablePersistenceStorage,
  tablePersistence,
} from './tablePersistence.svelte.ts';

/**
 * The last number is the column's place in the table's own list; where the item stands in an array
 * is its place on display.
 */
const createItem = (id: string, originalOrder: number, enabled = true) => ({
  id,
  label: id,
  enabled,
  originalOrder,
});
const items = [createItem('Name', 0), createItem('Age', 1), createItem('Hobby', 2)];

const storage = {
  load: vi.fn<TablePersistenceStorage['load']>(),
  save: vi.fn<TablePersistenceStorage['save']>(),
  reset: vi.fn<TablePersistenceStorage['reset']>(),
};

/**
 * Titles serve as ids too, so these three are what the storage is asked for.
 */
function show() {
  return render(Table<{ name: string }>, {
    kind: 'people',
    columns: ['Name', 'Age', 'Hobby'].map(title => new Column<{ name: string }>(title, {})),
    row: new Row<{ name: string }>({}),
    data: [{ name: 'John' }],
    enableLayoutConfiguration: true,
  });
}

/**
 * Header cells without text, such as the one of the control, are dropped, so only real columns are
 * compared.
 */
const getTitles = () =>
  page
    .getByRole('columnheader')
    .elements()
    .map(element => element.textContent?.trim())
    .filter(Boolean);
const configure = page.getByRole('button', { name: 'Configure Columns' });
/**
 * Exact, because a name otherwise also matches as part of a longer one.
 */
const entry = (name: string) => page.getByRole('button', { name, exact: true });

// The answers are set before each test because resetting the mocks afterwards removes them.
beforeEach(() => {
  storage.load.mockResolvedValue(items);
  storage.save.mockResolvedValue();
  storage.reset.mockResolvedValue(items);
  tablePersistence.storage = storage;
});

afterEach(() => {
  vi.resetAllMocks();
  tablePersistence.storage = undefined;
});

test('shows the stored layout and saves it once', async () => {
  // Two items lack their original place. 'Hobby' gets 2 from the table's columns; 'Gone' has no
  // column, so its index of -1 is raised to 0. It is not shown but is saved again, so a column
  // that is missing for now keeps its setting. 'Age' is disabled, which leaves Hobby and Name.
  storage.load.mockResolvedValue([
    { id: 'Gone', label: 'Gone', enabled: true },
    { id: 'Hobby', label: 'Hobby', enabled: true },
    createItem('Age', 1, false),
    createItem('Name', 0),
  ]);
  await show();
  await expect.poll(getTitles).toEqual(['Hobby', 'Name']);
  expect(storage.load).toHaveBeenCalledExactlyOnceWith('people', ['Name', 'Age', 'Hobby']);
  expect(storage.save).toHaveBeenCalledExactlyOnceWith('people', [
    createItem('Gone', 0),
    createItem('Hobby', 2),
    createItem('Age', 1, false),
    createItem('Name', 0),
  ]);
});

test('saves each change in display order', async () => {
  await show();
  await configure.click();
  await entry('Hobby').click();
  expect(getTitles()).toEqual(['Name', 'Age']);
  // A hidden column stays in the saved list at its place, so it returns there when it is enabled
  // again.
  expect(storage.save).toHaveBeenLastCalledWith('people', [
    items[0],
    items[1],
    createItem('Hobby', 2, false),
  ]);

  // The arrow key works on the button inside the entry. Name moves from the first place to the
  // second, while both items keep their original numbers.
  entry('Name').getByRole('button').element().focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(getTitles()).toEqual(['Age', 'Name']);
  expect(storage.save).toHaveBeenLastCalledWith('people', [
    items[1],
    items[0],
    createItem('Hobby', 2, false),
  ]);

  await entry('Reset to default').click();
  expect(storage.reset).toHaveBeenCalledExactlyOnceWith('people', ['Name', 'Age', 'Hobby']);
  await expect.poll(getTitles).toEqual(['Name', 'Age', 'Hobby']);
  expect(storage.save).toHaveBeenLastCalledWith('people', items);
});

test('keeps the stored layout when it fails to load', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const error = new Error('no answer');
  storage.load.mockRejectedValue(error);
  await show();
  await expect.poll(() => log.mock.calls).toEqual([['Failed to load column configuration:', error]]);
  expect(getTitles()).toEqual(['Name', 'Age', 'Hobby']);
  // Saving the default columns here would overwrite a stored layout that may only have been
  // unreachable for a moment.
  expect(storage.save).not.toHaveBeenCalled();

  storage.save.mockRejectedValue(error);
  await configure.click();
  await entry('Age').click();
  // The change is applied before saving is tried, so it holds on screen even if the storage
  // refuses it.
  expect(getTitles()).toEqual(['Name', 'Hobby']);
  expect(log).toHaveBeenLastCalledWith('Failed to save column configuration:', error);

  storage.reset.mockRejectedValue(error);
  await entry('Reset to default').click();
  await expect.poll(getTitles).toEqual(['Name', 'Age', 'Hobby']);
  // Not the last message: after the failed reset the default layout is saved, and that fails and
  // is logged too.
  expect(log).toHaveBeenCalledWith('Failed to reset column configuration in table people: no answer');
});

test('does not save what arrives after the table is gone', async () => {
  // Keeps the answer back until the table has been unmounted, which a storage that resolves at
  // once could not do.
  const { promise, resolve } = Promise.withResolvers<StoredItem[]>();
  storage.load.mockReturnValue(promise);
  const screen = await show();
  await screen.unmount();
  resolve(items);
  // The table has waited on this promise for longer than the test, so its own continuation has run
  // by the next line, and a save would have been seen.
  await promise;
  expect(storage.save).not.toHaveBeenCalled();
});

test('the last column reaches below the control, which is there only with a storage', async () => {
  await show();
  const rows = page.getByRole('row');
  // Three of the five have a title. One of the other two belongs to the control and goes with the
  // storage, which leaves four.
  expect(page.getByRole('columnheader').elements()).toHaveLength(5);
  // The control has the last track, 32 px wide. The last cell must end where the row ends, so it
  // spans that track as well and leaves no gap below the control.
  expect(getComputedStyle(rows.nth(1).element()).gridTemplateColumns).toMatch(/ 32px$/);
  const lastCell = page.getByRole('cell').last().element();
  expect(lastCell.getBoundingClientRect().right).toBeCloseTo(
    rows.nth(1).element().getBoundingClientRect().right,
  );

  tablePersistence.storage = undefined;
  // Brings the change into the page at once, since the next line counts without retrying.
  flushSync();
  expect(page.getByRole('columnheader').elements()).toHaveLength(4);
  await expect.element(configure).not.toBeInTheDocument();
});
