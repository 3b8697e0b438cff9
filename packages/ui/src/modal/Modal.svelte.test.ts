/*
 * Checks Modal in the browser: where Tab leads, who has the focus before and after, what asks for
 * a close, and which layer acts when several are open. Before each test a button named Opener is
 * put at the head of the body and focused, so a test can tell whether the focus comes back and
 * whether a click slips through to what lies behind. Modal only calls `onclose`; the tests that
 * want the dialog gone unmount it themselves.
 */
import '../theme.css';
import { createRawSnippet, flushSync, mount, unmount } from 'svelte';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { DropdownMenu } from '../dropdownMenu/index.ts';
import Page from '../layouts/Page.svelte';
import Modal from './Modal.svelte';

/**
 * By their tabindex values Browse (1) would come before Name (3), so the fixture shows whether Tab
 * follows the document instead. The div with -1, the disabled button and the hidden one must be
 * skipped, which leaves Name, Browse and Cancel.
 */
const children = createRawSnippet(() => ({
  render: () => `<form>
    <input aria-label="Name" tabindex="3">
    <div tabindex="-1"><button type="button" tabindex="1">Browse</button></div>
    <button type="button" disabled>Save</button>
    <button type="button" hidden>Advanced</button>
    <button type="button">Cancel</button>
  </form>`,
}));

/**
 * Names the focused element by its label or else by its text.
 */
const focused = (): string | undefined =>
  document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent.trim();

beforeEach(() => {
  const opener = document.createElement('button');
  opener.setAttribute('aria-label', 'Opener');
  document.body.prepend(opener);
  opener.focus();
  // Vitest runs a function returned from beforeEach after the test, which takes the button away
  // again.
  return () => opener.remove();
});

test('Tab goes round the controls that take the focus, in the order of the document', async () => {
  await render(Modal, { children });
  // Without `focusContainer` the dialog leaves the focus where it was until the first Tab.
  expect(focused()).toBe('Opener');
  const visited = [];
  // Four steps forward go past Cancel round to Name; two steps back go past Name round to Cancel
  // and then to Browse.
  for (const keys of ['{Tab}', '{Tab}', '{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}', '{Shift>}{Tab}{/Shift}']) {
    await userEvent.keyboard(keys);
    visited.push(focused());
  }
  expect(visited).toEqual(['Name', 'Browse', 'Cancel', 'Name', 'Cancel', 'Browse']);
});

test('Tab stops at a long text only when nothing in it can take the focus', async () => {
  // A paragraph of 100 pixels in a box of 20 makes the box scroll, so it needs a stop for the
  // keyboard unless a control inside already offers one.
  const long = (name: string, content: string) =>
    `<div aria-label="${name}" style="height: 20px; overflow: auto"><p style="height: 100px">${content}</p></div>`;
  const texts = createRawSnippet(() => ({
    render: () => `<div>${long('Licence', '')}${long('Help', '<button>More</button>')}</div>`,
  }));
  await render(Modal, { children: texts });
  const visited = [];
  for (let i = 0; i < 3; i++) {
    await userEvent.keyboard('{Tab}');
    visited.push(focused());
  }
  expect(visited).toEqual(['Licence', 'More', 'Licence']);
});

test('Tab stays inside while a menu of the dialog is open', async () => {
  const withMenu = createRawSnippet(() => ({
    render: () => '<div><button>First</button></div>',
    // Mounts the menu behind the First button, so the dialog's controls are First and then
    // Actions. The returned function unmounts it together with the snippet.
    setup: target => {
      const menu = mount(DropdownMenu, { target, props: { title: 'Actions' } });
      return () => void unmount(menu);
    },
  }));
  await render(Modal, { children: withMenu });
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(page.getByTitle('Drop Down Menu Items')).toBeInTheDocument();
  expect(focused()).toBe('Actions');
  // Actions is the last control, so Tab has to wrap round to First even though the menu is open.
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('First');
});

test('the dialog takes the focus when asked, keeps it without controls, and gives it back', async () => {
  const screen = await render(Modal, { focusContainer: true, name: 'Confirm' });
  const dialog = screen.getByRole('dialog', { name: 'Confirm' });
  await expect.element(dialog).toHaveFocus();
  // With no control to go to, neither direction may carry the focus out of the dialog.
  await userEvent.keyboard('{Tab}{Shift>}{Tab}{/Shift}');
  await expect.element(dialog).toHaveFocus();
  await screen.unmount();
  expect(focused()).toBe('Opener');
});

test('a double click that closes a dialog or a menu does not reach what lies behind', async () => {
  const behind = vi.fn();
  // The opener was prepended to the body, so it is the first button in the document.
  const [opener] = document.getElementsByTagName('button');
  // Stretched over the whole window, it would catch a second click wherever that fell.
  opener?.setAttribute('style', 'position: fixed; inset: 0; width: 100%');
  opener?.addEventListener('click', behind);
  const dialog = mount(Modal, {
    target: document.body,
    props: {
      children: createRawSnippet(() => ({
        render: () => '<button>Delete</button>',
        // The first click of the pair removes the dialog, so the second one finds it gone.
        // `dialog` is read only at the click, when mount has long returned.
        setup: button => button.addEventListener('click', () => unmount(dialog)),
      })),
    },
  });
  await page.getByRole('button', { name: 'Delete' }).dblClick();

  const entry = createRawSnippet(() => ({ render: () => '<button>Restart</button>' }));
  const menu = await render(DropdownMenu, { title: 'Actions', children: entry });
  // Positioned and later in the document, the menu is painted over the opener, which fills the
  // window.
  menu.container.setAttribute('style', 'position: fixed');
  await menu.getByRole('button', { name: 'Actions' }).click();
  await menu.getByRole('button', { name: 'Restart' }).dblClick();
  expect(behind).not.toHaveBeenCalled();
  // A separate click afterwards must get through again: only the rest of the double click is
  // swallowed.
  await page.getByRole('button', { name: 'Opener' }).click();
  expect(behind).toHaveBeenCalledOnce();
});

test('the dialog that was opened last lies over the others, wherever they are in the page', async () => {
  const target = document.createElement('div');
  // Placed ahead of the first dialog, so the order in the document alone would put the second one
  // beneath it.
  document.body.prepend(target);
  await render(Modal, { children });
  const last = mount(Modal, { target, props: { children } });
  // Runs the pending effects now, as the next line asks at once what lies in the middle of the
  // window.
  flushSync();
  expect(target.contains(document.elementFromPoint(innerWidth / 2, innerHeight / 2))).toBe(true);
  await unmount(last);
  target.remove();
});

test('Escape and a press on the backdrop ask for the close, a press inside does not', async () => {
  const onclose = vi.fn();
  const screen = await render(Modal, { onclose, children });
  const backdrop = screen.getByLabelText('fade-bg');
  await screen.getByRole('textbox').click();
  expect(onclose).toHaveBeenCalledTimes(0);
  await userEvent.keyboard('{Escape}');
  expect(onclose).toHaveBeenCalledTimes(1);
  // A point near the corner, since the middle of the backdrop is covered by the dialog.
  await backdrop.click({ position: { x: 5, y: 5 } });
  expect(onclose).toHaveBeenCalledTimes(2);
  // With this set, a press on the backdrop no longer counts and the number of calls stays at 2.
  await screen.rerender({ ignoreFocusOut: true });
  await backdrop.click({ position: { x: 5, y: 5 } });
  expect(onclose).toHaveBeenCalledTimes(2);
});

test('a double click that opens the dialog does not close it again', async () => {
  const onclose = vi.fn();
  const opener = page.getByRole('button', { name: 'Opener' }).element();
  opener.textContent = 'Delete';
  // `once` keeps a second click that still hits the opener from rendering another dialog.
  opener.addEventListener('click', () => void render(Modal, { onclose, children }), { once: true });
  await userEvent.dblClick(opener);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  expect(onclose).not.toHaveBeenCalled();
});

test('the first Escape in a field of a form leaves the field, from which Tab goes on; the next one closes the dialog', async () => {
  const onclose = vi.fn();
  const screen = await render(Modal, { isForm: true, onclose, children });
  const field = screen.getByRole('textbox');
  await field.fill('web');
  // Held for a while.
  await userEvent.keyboard('{Escape>3/}');
  // The repeats of a held key must not pass for the next Escape.
  expect(onclose).not.toHaveBeenCalled();
  await expect.element(field).not.toHaveFocus();
  // Goes on from Name to Browse; had leaving the field lost the place, Tab would begin at Name
  // again.
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('Browse');
  await userEvent.keyboard('{Escape}');
  expect(onclose).toHaveBeenCalledOnce();
});

test('a press on the backdrop that closes the dialog gives the focus back and clicks nothing beneath', async () => {
  const clicked = vi.fn();
  document.addEventListener('click', clicked);
  const screen = await render(Modal, { children, onclose: () => screen.unmount() });
  await screen.getByRole('textbox').click();
  // The click into the field has reached the document too and must not count.
  clicked.mockClear();
  await screen.getByLabelText('fade-bg').click({ position: { x: 5, y: 5 } });
  expect(page.getByRole('dialog').elements()).toHaveLength(0);
  expect(focused()).toBe('Opener');
  // Removed ahead of the check, so that a failure leaves no listener behind for later tests.
  document.removeEventListener('click', clicked);
  expect(clicked).not.toHaveBeenCalled();
});

test('only what lies on top acts: the upper dialog, then the lower one, then the page', async () => {
  const closed: string[] = [];
  await render(Page, { title: 'Page', onclose: () => closed.push('page') });
  const close = (name: string) => () => {
    closed.push(name);
    // `dialogs` is declared further down but read only when a close comes, and by then it is
    // filled.
    dialogs[name]?.unmount();
  };
  const dialogs: Record<string, { unmount(): void }> = {};
  for (const name of ['lower', 'upper']) {
    dialogs[name] = await render(Modal, { name, onclose: close(name), children });
  }

  await page.getByRole('dialog', { name: 'upper' }).getByRole('button', { name: 'Cancel' }).click();
  await userEvent.keyboard('{Tab}{Tab}');
  expect(focused()).toBe('Browse');
  expect(closed).toEqual([]);
  // Held for a while.
  await userEvent.keyboard('{Escape>3/}');
  // The held key closes the upper dialog alone; its repeats must not go on to the lower one.
  expect(closed).toEqual(['upper']);
  await userEvent.keyboard('{Escape}');
  // From here each new press takes away one layer, and the page hears Escape only when no dialog
  // is left.
  expect(closed).toEqual(['upper', 'lower']);
  await userEvent.keyboard('{Escape}');
  expect(closed).toEqual(['upper', 'lower', 'page']);
});
