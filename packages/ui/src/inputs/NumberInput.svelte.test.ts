/*
 * Tests a number field that is edited as text, with keys filtered while typing, buttons that step
 * and bounds that are validated. Text, value and error are separate: the text may be no number
 * while the owner's value stays as it was. The tables list a start value, the keys and the text
 * that must remain.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import NumberInput from './NumberInput.svelte';

// A key is dropped when the text with it would no longer suit the type. For an integer, 99. and
// 99.0 pass but 99.01 does not, so the 1 is lost; after 3. the digits 1 to 9 are dropped and only
// the final 0 stays.
test.each<['number' | 'integer', number, string, string]>([
  ['integer', 99, '.01', '99.0'],
  ['integer', 3, '.1234567890', '3.0'],
  ['number', 99, '.01', '99.01'],
  ['number', 99, 'a-[e ', '99 '],
  ['integer', 0, '5', '5'],
])('%s %d, then the keys %j: "%s"', async (type, value, keys, text) => {
  const screen = await render(NumberInput, { type, value });
  const field = screen.getByRole('textbox');
  await userEvent.click(field);
  // The keyboard syntax reads [ as the start of a key code, so a literal one must be doubled.
  await userEvent.keyboard(`{End}${keys.replace('[', '[[')}`);
  await expect.element(field).toHaveValue(text);
});

test('the buttons step without binary fractions, and stop being enabled at the bounds', async () => {
  const screen = await render(NumberInput, {
    type: 'number',
    value: 0.15,
    step: 0.15,
    minimum: 0,
    maximum: 0.45,
  });
  const field = screen.getByRole('textbox');
  const increment = screen.getByRole('button', { name: 'increment' });
  const decrement = screen.getByRole('button', { name: 'decrement' });
  await increment.click();
  await increment.click();
  // Plain addition would show 0.3 + 0.15 as 0.44999999999999996, which also lies below the maximum
  // and would leave the button enabled.
  await expect.element(field).toHaveValue('0.45');
  await expect.element(increment).toBeDisabled();
  for (let i = 0; i < 3; i++) await decrement.click();
  await expect.element(field).toHaveValue('0');
  await expect.element(decrement).toBeDisabled();
});

test('reports a value out of range from the start', async () => {
  const onValidation = vi.fn();
  const screen = await render(NumberInput, { type: 'integer', value: 101, maximum: 100, onValidation });
  await expect
    .element(screen.getByRole('textbox'))
    .toHaveAccessibleDescription('The value cannot be greater than 100');
  expect(onValidation.mock.calls).toEqual([[101, 'The value cannot be greater than 100']]);
  // Changing the bound alone, without an edit, must validate again and report that the error is
  // gone.
  await screen.rerender({ maximum: 200 });
  expect(onValidation).toHaveBeenLastCalledWith(101, undefined);
});

test('pasted text that is no number leaves the value as it was', async () => {
  const owner = $state<{ value: number; error?: string }>({ value: 7 });
  const screen = await render(NumberInput, {
    type: 'number',
    get value() {
      return owner.value;
    },
    set value(value) {
      owner.value = value;
    },
    get error() {
      return owner.error;
    },
    set error(error) {
      owner.error = error;
    },
  });
  const field = screen.getByRole('textbox');
  // fill replaces the whole text at once, so there are no single keys to filter, just as with a
  // paste.
  await field.fill('seven');
  expect(owner).toEqual({ value: 7, error: 'The value must be a number' });
  await expect.element(field).toHaveValue('seven');
  // The step starts from the kept value 7 and not from the text, which gives 8 and clears the
  // error.
  await screen.getByRole('button', { name: 'increment' }).click();
  await expect.element(field).toHaveValue('8');
  expect(owner).toEqual({ value: 8, error: undefined });
});

// With everything selected, a key is judged against the text that would replace the selection, so
// a leading minus is accepted. A number gets the 0 missing before its dot, while an integer drops
// a leading dot.
test.each<['number' | 'integer', number, string, string]>([
  ['number', 1, '-0.5', '-0.5'],
  ['number', -0.5, '-.7', '-0.7'],
  ['integer', -3, '.12', '12'],
])('%s %d, overwritten with the keys %j: "%s"', async (type, value, keys, text) => {
  const screen = await render(NumberInput, { type, value });
  const field = screen.getByRole('textbox');
  await userEvent.click(field);
  await userEvent.keyboard(`{ControlOrMeta>}a{/ControlOrMeta}${keys}`);
  await expect.element(field).toHaveValue(text);
});

test('an emptied field reads 0, which the next key replaces', async () => {
  const screen = await render(NumberInput, { type: 'integer', value: 5 });
  const field = screen.getByRole('textbox');
  await userEvent.click(field);
  await userEvent.keyboard('{End}{Backspace}');
  await expect.element(field).toHaveValue('0');
  // The minus takes the place of the 0 instead of being refused after it.
  await userEvent.keyboard('-2');
  await expect.element(field).toHaveValue('-2');
  // The 0 is not forced back for good; enough deletions do leave the field empty.
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}');
  await expect.element(field).toHaveValue('');
});

test('the keyboard goes on from the field when a step has reached the bound', async () => {
  const screen = await render(NumberInput, { type: 'integer', value: 2, minimum: 1 });
  await userEvent.tab();
  await expect.element(screen.getByRole('button', { name: 'decrement' })).toHaveFocus();
  // Stepping from 2 to the minimum 1 disables the button that has the focus, and a disabled button
  // takes no more keys, so the focus must move to the field.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('textbox')).toHaveFocus();
});
