/*
 * Tests the text field through what its owner and its user can observe: the bound value, the
 * callbacks or events, the accessible state and the colour of the line below. Owners listen either
 * with callback props or with component events, and both ways are exercised. Several tests render
 * once and then change single props, because much of the behaviour lies in the change from one
 * state to the next.
 */
import '../theme.css';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { nameColors } from '../testing/nameColors.ts';
import Input from './Input.svelte';

const strokes = ['input-field-stroke', 'input-field-stroke-error', 'input-field-stroke-readonly'];
/**
 * Turns a computed colour back into one of these names, so that the table below needs no colour
 * values.
 */
const colorName = nameColors(strokes);

test('a typed text is written back before the input is told', async () => {
  let value = $state('ab');
  const told: string[] = [];
  const screen = await render(Input, {
    // The getter and setter stand in for an owner's two-way binding, and the $state behind them
    // lets the later outside change reach the field.
    get value() {
      return value;
    },
    set value(text) {
      value = text;
    },
    // Records the owner's value beside the field's text; a callback that ran before the write-back
    // would give 'ab abc'.
    oninput: (event: Event & { currentTarget: HTMLInputElement }) =>
      told.push(`${value} ${event.currentTarget.value}`),
  });
  await userEvent.type(screen.getByRole('textbox'), 'c');
  expect(told).toEqual(['abc abc']);
  value = 'other';
  await expect.element(screen.getByRole('textbox')).toHaveValue('other');
});

test('an owner without callbacks gets events', async () => {
  const events = {
    input: vi.fn(),
    // Cancelling the key press inside the component event keeps the character out of the field.
    keypress: (event: CustomEvent<KeyboardEvent>) => event.detail.preventDefault(),
  };
  const screen = await render(Input, { props: {}, events });
  await userEvent.type(screen.getByRole('textbox'), 'c');
  await expect.element(screen.getByRole('textbox')).toHaveValue('');
  // fill sets the text without key presses, so the handler above cannot stop it. The single input
  // call also proves that the cancelled key caused none.
  await screen.getByRole('textbox').fill('c');
  expect(events.input).toHaveBeenCalledOnce();
});

test('an error that comes later is announced', async () => {
  const screen = await render(Input, {});
  // The live region has to exist before the error does, since screen readers announce changes in a
  // region they already know.
  const announcer = screen.container.querySelector('[aria-live=polite]');
  await screen.rerender({ error: 'The port is taken' });
  expect(announcer).toHaveTextContent('The port is taken');
});

test('the error describes the field for as long as it is shown', async () => {
  const screen = await render(Input, { error: 'Name is taken' });
  const field = screen.getByRole('textbox');
  await expect.element(field).toBeInvalid();
  await expect.element(field).toHaveAccessibleDescription('Name is taken');
  await expect.element(screen.getByText('Name is taken')).toBeVisible();

  // The owner's aria-invalid overrides the state derived from the error, yet the message stays
  // visible and linked to the field.
  await screen.rerender({ 'aria-invalid': false });
  await expect.element(field).toBeValid();
  await expect.element(field).toHaveAccessibleDescription('Name is taken');

  for (const hidden of [{ error: '' }, { error: 'Name is taken', showError: false }]) {
    // Passing undefined hands the validity back to the component; a prop merely left out of a
    // rerender keeps its last value.
    await screen.rerender({ 'aria-invalid': undefined, ...hidden });
    await expect.element(field).toBeValid();
    await expect.element(field).not.toHaveAttribute('aria-describedby');
    expect(screen.container).toHaveTextContent('');
  }
});

// An error whose message is hidden still colours the line, while readonly takes precedence over an
// error.
test.each([
  [{}, 'input-field-stroke'],
  [{ error: 'Wrong', showError: false }, 'input-field-stroke-error'],
  [{ error: 'Wrong', readonly: true }, 'input-field-stroke-readonly'],
  [{ disabled: true }, 'input-field-stroke-readonly'],
])('with %j the line under the field is %s', async (props, stroke) => {
  const screen = await render(Input, { ...props, class: 'frame' });
  const frame = screen.container.querySelector('.frame');
  expect(frame && colorName(getComputedStyle(frame).borderBottomColor)).toBe(stroke);
});

test('the clear button empties the field and tells it as an edit', async () => {
  const oninput = vi.fn();
  // readonly does not take away the clear button or its effect; disabled, tried at the end, does.
  const screen = await render(Input, { value: 'pods', clearable: true, readonly: true, oninput });
  const clear = screen.getByRole('button', { name: 'clear' });
  await clear.click();
  await expect.element(screen.getByRole('textbox')).toHaveValue('');
  await expect.element(screen.getByRole('textbox')).toHaveFocus();
  expect(oninput).toHaveBeenCalledOnce();
  await expect.element(clear).not.toBeInTheDocument();
  // The text is given again because an empty field has no clear button, whether disabled or not.
  await screen.rerender({ value: 'pods', disabled: true });
  await expect.element(clear).not.toBeInTheDocument();
});

test('an owner that cancels the action keeps the text', async () => {
  // The action event comes before the change, so cancelling it keeps the text and no input event
  // follows.
  const events = { action: (event: Event) => event.preventDefault(), input: vi.fn() };
  const screen = await render(Input, { props: { value: 'pods', clearable: true }, events });
  await screen.getByRole('button', { name: 'clear' }).click();
  await expect.element(screen.getByRole('textbox')).toHaveValue('pods');
  expect(events.input).not.toHaveBeenCalled();
});
