/*
 * Checks which button gets the focus when a row of buttons appears. Each case gives the mode, the
 * markup of the row and the text of the button expected to be focused, or `undefined` when the
 * focus should stay where it was. A button outside the row is clicked first, so that each case
 * starts from a known focus.
 */
import { createRawSnippet } from 'svelte';
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import ButtonRow from './ButtonRow.svelte';
import type { InitialFocus } from './focusInitialAction.ts';

const CANCEL = '<button>Cancel</button>';
const SAVE = '<button>Save</button>';

test.each<[string, InitialFocus, string, string | undefined]>([
  ['nothing by default', 'none', CANCEL + SAVE, undefined],
  ['the first action', 'first', CANCEL + SAVE, 'Cancel'],
  ['the last action', 'last', CANCEL + SAVE, 'Save'],
  ['no disabled action', 'last', `${CANCEL}<button disabled>Save</button>`, 'Cancel'],
  ['no hidden action', 'first', `<button hidden>Cancel</button>${SAVE}`, 'Save'],
  [
    'no action hidden from assistive technology',
    'first',
    `<i aria-hidden="true">${CANCEL}</i>${SAVE}`,
    'Save',
  ],
  ['no link', 'first', `<a href="#x">Help</a>${CANCEL}${SAVE}`, 'Cancel'],
  ['no field', 'last', `${CANCEL}${SAVE}<input>`, 'Save'],
  ['nothing when no action is usable', 'last', '<button disabled>Save</button>', undefined],
])('focuses %s', async (_, initialFocus, actions, focused) => {
  // A raw snippet has to render a single element, hence the `div` around the buttons.
  const children = createRawSnippet(() => ({ render: () => `<div>${actions}</div>` }));
  // From what was clicked, the focus moves on without a ring, unless one is asked for.
  const opener = document.createElement('button');
  document.body.append(opener);
  onTestFinished(() => opener.remove());
  await userEvent.click(opener);
  await render(ButtonRow, { initialFocus, children });
  const { activeElement } = document;
  // If the row takes no focus, the opener still holds it, which counts as `undefined` here.
  expect(activeElement === opener ? undefined : activeElement?.textContent).toBe(focused);
  // The ring has to be on the same button. The opener got its focus from the mouse and shows none,
  // so nothing is found when the row leaves the focus alone.
  expect(document.querySelector(':focus-visible')?.textContent).toBe(focused);
});
