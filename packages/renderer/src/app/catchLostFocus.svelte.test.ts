/*
 * Checks in a real browser where the focus goes when the element that has it is removed, disabled
 * or hidden. A frame is watched by catchLostFocus, a table, page or dialog is put on the page, the
 * focus is set, and then its place is taken away. Expected is the nearest sensible place: the next
 * row, the group, or the heading of the page. Fully faked timers would not do, because the focus
 * is moved in step with the browser's frames.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { Column, Modal, Row, SimpleColumn, Table } from '@velkor-desktop/ui';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { catchLostFocus } from './catchLostFocus.ts';

function addFrame(): HTMLElement {
  const frame = document.body.appendChild(document.createElement('div'));
  // Twice the height of the window, so that the page can be scrolled at all.
  frame.style.height = '200vh';
  const stop = catchLostFocus(frame);
  // The frame stays on the document's body and is watched until it is cleaned up, so a later test
  // would otherwise meet this one's content.
  onTestFinished(() => {
    stop();
    frame.remove();
  });
  return frame;
}

const row = (name: string) => browser.getByRole('row', { name });
/**
 * Shaped like the table's props, so that the same call serves for the first drawing and for a
 * rerender with fewer rows.
 */
const listVolumes = (...names: string[]) => ({ data: names.map(name => ({ name })) });

interface Volume {
  name: string;
  members?: Volume[];
}

/**
 * Draws the table inside a watched frame. Rows can be selected, which gives each a checkbox to
 * focus, and volumes with members are drawn as groups.
 */
function showVolumes(...names: string[]) {
  const props = {
    kind: 'volumes',
    columns: [
      new Column<Volume, string>('Name', {
        renderer: SimpleColumn,
        renderMapping: ({ name }) => name,
      }),
    ],
    row: new Row<Volume>({ selectable: () => true, children: ({ members = [] }) => members }),
    ...listVolumes(...names),
  };
  return render(Table<Volume>, { props, target: addFrame() });
}

test('goes on from the next row when the one with the focus is deleted, and leaves the page where it is scrolled to', async () => {
  const screen = await showVolumes('alpha', 'beta', 'gamma');
  await userEvent.keyboard('{Tab}');
  row('beta').getByRole('checkbox').element().focus();
  // Focusing an element normally scrolls it into view, so a careless move of the focus would
  // change this position.
  window.scrollTo(0, 500);
  await screen.rerender(listVolumes('alpha', 'gamma'));
  await expect.element(row('gamma')).toHaveFocus();
  expect(window.scrollY).toBe(500);
  // The row must be a true starting point for the keyboard: the next stop is its own checkbox, not
  // the top of the page.
  await userEvent.keyboard('{Tab}');
  await expect.element(row('gamma').getByRole('checkbox')).toHaveFocus();
  // The last row goes this time, and with none after it the focus falls back to the one before.
  await screen.rerender(listVolumes('alpha'));
  await expect.element(row('alpha')).toHaveFocus();
});

test('goes on within the group whose member goes, and from its own row when the next members go, too', async () => {
  const listMembers = (...names: string[]) => ({
    data: [{ name: 'all', members: listVolumes(...names).data }],
  });
  // The table starts empty because showVolumes only makes flat rows; the group comes with the
  // rerender.
  const screen = await showVolumes();
  await screen.rerender(listMembers('a', 'b', 'c', 'd'));
  await userEvent.keyboard('{Tab}');
  // Without "b", the next member "c" takes over. Then "a" goes together with "c", its next one,
  // and the focus goes to the group "all", although "d" is still there.
  for (const [lost, left, next] of [
    ['b', ['a', 'c', 'd'], 'c'],
    ['a', ['d'], 'all'],
  ] as const) {
    row(lost).getByRole('checkbox').element().focus();
    await screen.rerender(listMembers(...left));
    await expect.element(row(next)).toHaveFocus();
  }
});

test('goes on at once from the next row that is left, also while the pointer keeps those that have gone', async () => {
  // Only these two are faked: the frames awaited below must go on coming from the browser.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const screen = await showVolumes('alpha', 'beta', 'gamma', 'delta');
  await userEvent.keyboard('{Tab}');
  row('beta').getByRole('checkbox').element().focus();
  // While the pointer is over the table, rows that have gone stay drawn for a time, so "gamma" is
  // still to be seen but is no place for the focus.
  await row('alpha').hover();
  for (const [names, next, rest] of [
    [['alpha', 'delta'], 'delta', 0],
    // They are let go before the next frame.
    [['alpha'], 'alpha', 700],
  ] as const) {
    await screen.rerender(listVolumes(...names));
    // With 0 the rows that have gone are still kept; after 700 ms they are let go, before the
    // browser draws its next frame.
    vi.advanceTimersByTime(rest);
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    // Read once and not polled: the focus has to be there after two frames, not at some later
    // time.
    expect(document.activeElement?.ariaLabel).toBe(next);
  }
});

test('goes on from the heading of the next page, but leaves the focus to a field that takes it', async () => {
  const frame = addFrame();
  const main = frame.appendChild(document.createElement('main'));
  // Replaces the whole content as a change of page does, which drops the focus from what it
  // removes. A field, where there is one, takes the focus at once.
  const open = (content: string): void => {
    main.innerHTML = `<section>${content}</section>`;
    main.querySelector('input')?.focus();
  };
  open('<h1>List</h1><button>Details</button>');
  await userEvent.keyboard('{Tab}');
  await expect.element(browser.getByRole('button', { name: 'Details' })).toHaveFocus();
  open('<h1>Details</h1><button>Edit</button>');
  await expect.element(browser.getByRole('heading', { name: 'Details' })).toHaveFocus();
  const dialog = await render(Modal, { focusContainer: true });
  await expect.element(browser.getByRole('dialog')).toHaveFocus();
  // The dialog took the focus from the heading, so closing it has to lead back there.
  await dialog.unmount();
  await expect.element(browser.getByRole('heading', { name: 'Details' })).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(browser.getByRole('button', { name: 'Edit' })).toHaveFocus();
  open('<h1>Edit</h1><input aria-label="Name">');
  // Gives a wrong move to the heading the time to happen; the check below could otherwise pass too
  // early.
  await new Promise(requestAnimationFrame);
  await expect.element(browser.getByRole('textbox', { name: 'Name' })).toHaveFocus();
});

test('goes on from the heading when a dialog closes that was opened from what has gone since', async () => {
  const frame = addFrame();
  frame.innerHTML = '<main><h1>Containers</h1><button>Delete</button></main>';
  await userEvent.keyboard('{Tab}');
  const dialog = await render(Modal, { props: { focusContainer: true }, target: frame });
  // The button goes while the dialog is open, so on closing there is nothing left to give the
  // focus back to.
  frame.querySelector('button')?.remove();
  await expect.element(browser.getByRole('dialog')).toHaveFocus();
  await dialog.unmount();
  await expect.element(browser.getByRole('heading', { name: 'Containers' })).toHaveFocus();
});

test('gives the focus back to a button that was disabled while it worked, and to its group when it has done so or hides', async () => {
  const frame = addFrame();
  frame.innerHTML =
    '<main><h1>Setup</h1><fieldset aria-label="Steps"><button>Next</button></fieldset></main>';
  await userEvent.keyboard('{Tab}');
  const next = browser.getByRole('button', { name: 'Next' });
  const button = next.element() as HTMLButtonElement;
  const group = browser.getByRole('group', { name: 'Steps' });
  button.ariaBusy = 'true';
  button.disabled = true;
  // A busy button is only away for a while: the focus rests on the body and is not moved
  // elsewhere.
  await expect.poll(() => document.activeElement).toBe(document.body);
  button.ariaBusy = 'false';
  button.disabled = false;
  await expect.element(next).toHaveFocus();
  // Disabled without being busy, the button is done, and the focus goes to the group around it.
  button.disabled = true;
  await expect.element(group).toHaveFocus();
  button.disabled = false;
  // From the group the Tab key leads back to the button, so hiding it takes the focus away once
  // more.
  await userEvent.keyboard('{Tab}');
  button.hidden = true;
  await expect.element(group).toHaveFocus();
});
