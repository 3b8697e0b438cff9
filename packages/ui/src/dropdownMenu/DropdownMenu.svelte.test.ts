/*
 * Drives the menu in a browser with clicks and key presses, so that layout, focus and the order of
 * events are part of what is checked. Most tests share one snippet with an enabled, a disabled and
 * a hidden row, and spies at module level record row clicks and tooltip events. The spies are
 * cleared before each test and the window listeners removed after it, so that no test counts the
 * calls of another.
 */
import '../theme.css';
import { faPlay } from '@fortawesome/free-solid-svg-icons';
import { createRawSnippet, mount, unmount } from 'svelte';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import Modal from '../modal/Modal.svelte';
import { reachesPage } from '../utils/layers.ts';
import { DropdownMenu } from './index.ts';

const start = vi.fn();
const stop = vi.fn();
/**
 * Returns the event type, so that the order of the events can be read from the recorded results.
 */
const tooltipEvents = vi.fn((event: Event) => event.type);

const children = createRawSnippet(() => ({
  render: () => '<div></div>',
  setup: target => {
    const rows = [
      mount(DropdownMenu.Item, { target, props: { title: 'Start', icon: faPlay, onClick: start } }),
      mount(DropdownMenu.Item, {
        target,
        props: { title: 'Stop', icon: faPlay, enabled: false, onClick: stop },
      }),
      mount(DropdownMenu.Item, { target, props: { title: 'Gone', icon: faPlay, hidden: true } }),
    ];
    // Components mounted by hand are not removed together with the snippet, so the cleanup has to
    // unmount them itself.
    return () => void Promise.all(rows.map(row => unmount(row)));
  },
}));

const startRow = page.getByRole('button', { name: 'Start' });
const stopRow = page.getByRole('button', { name: 'Stop' });

beforeEach(() => {
  // Clears the recorded calls but keeps implementations, which tooltipEvents needs to go on
  // returning the type.
  vi.clearAllMocks();
  window.addEventListener('tooltip-hide', tooltipEvents);
  window.addEventListener('tooltip-show', tooltipEvents);
});

afterEach(() => {
  window.removeEventListener('tooltip-hide', tooltipEvents);
  window.removeEventListener('tooltip-show', tooltipEvents);
});

test('a second click keeps the menu open, and the next click elsewhere closes it', async () => {
  const onBeforeToggle = vi.fn();
  const screen = await render(DropdownMenu, { children, onBeforeToggle });
  const button = screen.getByRole('button', { name: 'kebab menu' });
  await button.click();
  await expect.element(startRow).toBeVisible();
  // Holds the element itself, since a locator would search again and also accept a panel that had
  // been closed and rebuilt.
  const panel = screen.getByTitle('Drop Down Menu Items').element();
  await button.click();
  expect(onBeforeToggle).toHaveBeenCalledTimes(2);
  expect(panel.isConnected).toBe(true);

  // The row is disabled, so force is needed to skip the wait for it to become enabled. The click
  // closes the menu without running the row's handler.
  await stopRow.click({ force: true });
  await expect.element(startRow).not.toBeInTheDocument();
  expect(stop).not.toHaveBeenCalled();
  // One pair covers the whole time the menu was open; the second click on the button adds no
  // event.
  expect(tooltipEvents.mock.results.map(({ value }) => value)).toEqual(['tooltip-hide', 'tooltip-show']);
});

test('works from the keyboard', async () => {
  const screen = await render(DropdownMenu, { children, title: 'Actions' });
  const button = screen.getByRole('button', { name: 'Actions' });
  button.element().focus();
  await userEvent.keyboard('{Enter}{Tab}');
  await expect.element(startRow).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(stopRow).toHaveFocus();
  // Neither key moves the focus between rows, so it stays on the disabled row that Tab reached.
  await userEvent.keyboard('{Home}{ArrowUp}');
  await expect.element(stopRow).toHaveFocus();
  // Shift is held until its closing tag, so Tab goes back one row to Start, which Enter then
  // activates.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  expect(start).toHaveBeenCalledOnce();
  await expect.element(startRow).not.toBeInTheDocument();
  await expect.element(button).toHaveFocus();
});

test('a menu opened with the keyboard at the corner of the window stays inside it', async () => {
  const screen = await render(DropdownMenu, { children });
  // The click made by Enter has no pointer position. Taken as 0, 0 it would seem to leave plenty
  // of room, although the button sits in the opposite corner.
  screen.container.style.cssText = 'position: fixed; right: 4px; bottom: 28px';
  screen.getByRole('button').element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByTitle('Drop Down Menu Items')).toBeInViewport({ ratio: 1 });
});

test('Escape closes the menu and leaves the page behind it alone', async () => {
  const reached: boolean[] = [];
  const pageKey = (event: Event): unknown => reached.push(reachesPage(event));
  window.addEventListener('keydown', pageKey);
  const screen = await render(DropdownMenu, { children });
  await screen.getByRole('button').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(startRow).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  window.removeEventListener('keydown', pageKey);
  // Both key presses arrive at the window, hence two entries; the first is used up by the open
  // menu and only the second counts for the page.
  expect(reached).toEqual([false, true]);
});

test('opening one menu closes the other', async () => {
  const first = await render(DropdownMenu, { children, title: 'First' });
  // Without children this menu has no Start row, so startRow can only match the first menu.
  const second = await render(DropdownMenu, { title: 'Second' });
  // Moves the second button down, as the open panel of the first menu could otherwise cover it.
  second.container.style.marginTop = '200px';
  await first.getByRole('button', { name: 'First' }).click();
  await expect.element(startRow).toBeVisible();
  await second.getByRole('button', { name: 'Second' }).click();
  await expect.element(startRow).not.toBeInTheDocument();
});

test('a list that it stands in does not cut it off, and in a low window every entry can be reached', async () => {
  const many = createRawSnippet(() => ({
    render: () => '<div></div>',
    setup: target => {
      const rows = Array.from({ length: 20 }, (_, index) =>
        mount(DropdownMenu.Item, { target, props: { title: `Entry ${index}.`, icon: faPlay } }),
      );
      return () => void Promise.all(rows.map(row => unmount(row)));
    },
  }));
  await page.viewport(640, 300);
  const screen = await render(DropdownMenu, { children: many });
  // The holder clips its content at 40 px, which would cut off a panel laid out inside it.
  screen.container.style.cssText = 'height: 40px; overflow: hidden; position: relative';
  await screen.getByRole('button').click();
  await expect.element(screen.getByTitle('Drop Down Menu Items')).toBeInViewport({ ratio: 1 });
  for (const name of ['Entry 0.', 'Entry 19.']) {
    await screen.getByRole('button', { name }).hover();
    await expect.element(screen.getByRole('button', { name })).toBeInViewport({ ratio: 0.9 });
  }
});

test('a dialog opened from an entry gives the focus back to the button', async () => {
  let dialog: Record<string, unknown> | undefined;
  // Applies to one call only, because clearing the spies would not remove a lasting implementation
  // and later tests would open dialogs too.
  start.mockImplementationOnce(() => {
    dialog = mount(Modal, { target: document.body, props: { focusContainer: true } });
  });
  const screen = await render(DropdownMenu, { children });
  await screen.getByRole('button').click();
  await startRow.click();
  await expect.element(page.getByRole('dialog')).toHaveFocus();
  if (dialog) await unmount(dialog);
  // The row that opened the dialog has gone with the menu, so the focus must return to the button
  // instead.
  await expect.element(screen.getByRole('button')).toHaveFocus();
});
