/*
 * Drives ListOrganizer in the browser through its button, entries, grips and keys. The component
 * reads `items` and `ordering` through getters and the mocked callbacks write them, so what a
 * callback changes shows up in the list. Both are shared by the tests and set anew before each
 * one. A test has to call `open` first, which renders the list and clicks its trigger.
 */
import '../theme.css';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import ListOrganizer from './ListOrganizer.svelte';
import type { ListOrganizerItem, ListOrganizerOrdering } from './ListOrganizerItem.ts';

const createItems = () =>
  ['A', 'B', 'C', 'D'].map((id, originalOrder) => ({
    id,
    label: `Item ${id}`,
    enabled: true,
    originalOrder,
  }));

/**
 * Raw state notices only a new assignment, so the callbacks replace the array and the map; a
 * change inside them would not redraw the list.
 */
let items = $state.raw<ListOrganizerItem[]>([]);
let ordering = $state.raw<ListOrganizerOrdering>(new Map());
const onOrderChange = vi.fn((changed: ListOrganizerOrdering) => {
  ordering = changed;
});
const onToggle = vi.fn((id: string, enabled: boolean) => {
  items = items.map(item => (item.id === id ? { ...item, enabled } : item));
});
const onReset = vi.fn(() => {
  items = createItems();
});

/** The owner answers each wish, as the table does. */
async function open() {
  await render(ListOrganizer, {
    // As a plain property this would stay at the value it had when rendered.
    get items() {
      return items;
    },
    get ordering() {
      return ordering;
    },
    title: 'Manage Layout',
    class: 'ml-60',
    enableReorder: true,
    enableToggle: true,
    onOrderChange,
    onToggle,
    onReset,
  });
  await trigger.click();
}

const trigger = page.getByRole('button', { name: 'Manage Layout' });
const entry = (id: string) => page.getByRole('button', { name: `Item ${id}`, exact: true });
const grip = (id: string) => entry(id).getByRole('button', { name: /^Use arrow keys/ });
const reset = page.getByRole('button', { name: 'Reset to default' });
/**
 * Joins the ids in document order, such as 'BCAD'. The grips are left out, as their names begin
 * with 'Use arrow keys'.
 */
const getOrder = () =>
  page
    .getByRole('button', { name: /^Item/ })
    .elements()
    .map(element => element.getAttribute('data-item-id'))
    .join('');

beforeEach(() => {
  items = createItems();
  ordering = new Map();
  // Forgets the recorded calls but keeps the implementations, which still have to write the state.
  vi.clearAllMocks();
});

test('opens by its button, closes by Escape and by a click outside', async () => {
  await open();
  await expect.element(trigger).toHaveAttribute('aria-expanded', 'true');
  await entry('A').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(entry('A')).not.toBeInTheDocument();
  await expect.element(trigger).toHaveFocus();
  await trigger.click();
  document.body.click();
  await expect.element(entry('A')).not.toBeInTheDocument();
  await expect.element(trigger).toHaveAttribute('aria-expanded', 'false');
});

test('switches entries and resets', async () => {
  await open();
  await expect.element(reset).toBeDisabled();
  await entry('C').click();
  expect(onToggle).toHaveBeenCalledExactlyOnceWith('C', false);
  await expect.element(entry('C')).toHaveAttribute('aria-pressed', 'false');

  await reset.click();
  // An empty map lets originalOrder hold again.
  expect(onOrderChange).toHaveBeenCalledExactlyOnceWith(new Map());
  expect(onOrderChange).toHaveBeenCalledBefore(onReset);
  await expect.element(entry('C')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(reset).toBeDisabled();
  await expect.element(trigger).toHaveFocus();
});

test('moves an entry by dragging its grip, without switching any', async () => {
  await open();
  await userEvent.dragAndDrop(grip('A'), entry('C'));
  // A goes from index 0 to 2, and the map names the positions of all four items, not just of the
  // moved one.
  expect(onOrderChange).toHaveBeenCalledExactlyOnceWith(new Map(Object.entries({ B: 0, C: 1, A: 2, D: 3 })));
  expect(getOrder()).toBe('BCAD');
  // The grip lies inside the entry's button, so this click must not count as one on the entry.
  await grip('D').click();
  expect(onToggle).not.toHaveBeenCalled();
  expect(onOrderChange).toHaveBeenCalledOnce();
});

test('moves an entry by the arrow keys and keeps the focus on it', async () => {
  await open();
  grip('A').element().focus();
  // A is already first, so ArrowUp changes nothing; Enter and the blank, a press of Space, must
  // not switch the entry.
  await userEvent.keyboard('{ArrowUp}{Enter} ');
  expect(onOrderChange).not.toHaveBeenCalled();
  await userEvent.keyboard('{ArrowDown}');
  expect(getOrder()).toBe('BACD');
  await expect.element(grip('A')).toHaveFocus();
  // Goes to whatever has the focus, so A moves on only if its grip kept it.
  await userEvent.keyboard('{ArrowDown}');
  expect(getOrder()).toBe('BCAD');
  expect(onToggle).not.toHaveBeenCalled();
});
