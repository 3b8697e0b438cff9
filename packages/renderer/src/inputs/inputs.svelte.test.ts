/*
 * Tries four small inputs in a browser: a path field with a file dialog, a form sent by Enter, a
 * switch and a toggle button. The tests play the owner, who hears of changes through callbacks.
 * Where a prop has to follow the owner, a `$state` object stands behind a getter, so the component
 * sees the change without being rendered anew.
 */
import '../testing/fakePage.ts';
import { createRawSnippet } from 'svelte';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import EnterForm from './EnterForm.svelte';
import FileBrowseInput from './FileBrowseInput.svelte';
import ToggleButton from './ToggleButton.svelte';
import ToggleSwitch from './ToggleSwitch.svelte';

test('a read-only path can still be chosen; of several the first counts, and a cancelled dialog changes nothing', async () => {
  const onChange = vi.fn();
  const options = { title: 'Select a file' };
  const answers = [['/a', '/b', '/c'], undefined];
  // Each dialog takes the next answer: three paths first, then `undefined` for a cancelled one.
  page.answer({ openDialog: async () => answers.shift() });
  const screen = await render(FileBrowseInput, { options, readonly: true, onChange });
  for (let i = 0; i < 2; i++) await screen.getByRole('button', { name: 'browse' }).click();
  await expect.element(screen.getByRole('textbox')).toHaveValue('/a');
  expect(window.openDialog).toHaveBeenCalledTimes(2);
  expect(window.openDialog).toHaveBeenCalledWith(options);
  expect(onChange.mock.calls).toEqual([['/a']]);
});

test('a path loses the quotes in which it was copied, also when it is the one that was there', async () => {
  const onChange = vi.fn();
  const screen = await render(FileBrowseInput, { options: {}, value: 'C:\\my app', onChange });
  const field = screen.getByRole('textbox');
  await field.fill('"C:\\my app"');
  // Without the quotes the path equals the old value, yet the field has to drop what was typed,
  // and `onChange` is still called once.
  await expect.element(field).toHaveValue('C:\\my app');
  expect(onChange.mock.calls).toEqual([['C:\\my app']]);
});

test('Enter sends a form of several fields, and not again before its button can be pressed again', async () => {
  const owner = $state({ disabled: false });
  // Disables the form as soon as it is sent, so the second of the two Enters below must do
  // nothing.
  const submit = vi.fn(() => {
    owner.disabled = true;
  });
  const screen = await render(EnterForm, {
    submit,
    get disabled() {
      return owner.disabled;
    },
    children: createRawSnippet(() => ({ render: () => '<div><input name="name"><input name="tag"></div>' })),
  });
  await screen.getByRole('textbox').first().click();
  await userEvent.keyboard('{Enter}{Enter}');
  expect(submit).toHaveBeenCalledOnce();
});

test('a switch tells of its new state before it takes it, unless it is read-only', async () => {
  const told: boolean[][] = [];
  const owner = $state({ checked: false });
  const screen = await render(ToggleSwitch, {
    get checked() {
      return owner.checked;
    },
    set checked(checked) {
      owner.checked = checked;
    },
    // Keeps the state told beside the one the owner still has: `[true, false]` means that the call
    // came before the binding was written.
    onchecked: (checked: boolean) => void told.push([checked, owner.checked]),
    children: createRawSnippet(() => ({ render: () => '<span>Enabled</span>' })),
  });
  const field = screen.getByRole('checkbox', { name: 'Enabled' });
  await screen.getByText('Enabled').click();
  await expect.element(field).toBeChecked();
  await userEvent.keyboard(' ');
  expect(told).toEqual([
    [true, false],
    [false, true],
  ]);
  await screen.rerender({ readonly: true });
  await screen.getByText('Enabled').click();
  await expect.element(field).not.toBeChecked();
  // Still two: the read-only switch told nothing of the click.
  expect(told).toHaveLength(2);
});

test('a toggle button keeps its own state', async () => {
  const onclick = vi.fn();
  const screen = await render(ToggleButton, { selected: true, onclick });
  const button = screen.getByRole('button');
  // It starts out pressed, and no one hands the new state back, so the button must turn itself to
  // `false` and then to `true`.
  for (const pressed of ['false', 'true']) {
    await button.click();
    await expect.element(button).toHaveAttribute('aria-pressed', pressed);
  }
  expect(onclick.mock.calls).toEqual([[false], [true]]);
});
