/*
 * Checks the checkbox component in a browser: the color of its icon in each state, and how it
 * reports a change to its owner. As with the button, a callback goes before the older `click`
 * event, but here both carry the new state as a boolean. The mixed state and the disabled state
 * have tests of their own, since a click does not clear the first and has no effect in the second.
 */
import '../theme.css';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { nameColors } from '../testing/nameColors.ts';
import { text } from '../testing/text.ts';
import Checkbox from './Checkbox.svelte';

const children = text('Remember me');

const colorName = nameColors([
  'input-checkbox-disabled',
  'input-checkbox-indeterminate',
  'input-checkbox-checked',
  'input-checkbox-unchecked',
]);

// The rows add one flag at a time and so show the precedence: disabled goes before mixed, and
// mixed before checked.
test.each([
  ['input-checkbox-unchecked', {}],
  ['input-checkbox-checked', { checked: true }],
  ['input-checkbox-indeterminate', { checked: true, indeterminate: true }],
  ['input-checkbox-disabled', { checked: true, indeterminate: true, disabled: true }],
])('is drawn in %s', async (color, props) => {
  const screen = await render(Checkbox, props);
  const icon = screen.container.querySelector('svg');
  // If no icon is drawn, the value is null, which fails the comparison.
  expect(icon && colorName(getComputedStyle(icon).color)).toBe(color);
});

test('toggles by its label and by the Space key and reports each change once', async () => {
  const onclick = vi.fn();
  const listener = vi.fn();
  const screen = await render(Checkbox, { events: { click: listener }, props: { children, onclick } });
  const checkbox = screen.getByRole('checkbox');
  // A click on a label makes the browser send a second click to its input, so a careless handler
  // would report twice.
  await screen.getByText('Remember me').click();
  await expect.element(checkbox).toBeChecked();
  // The click on the label has also focused the checkbox, so Space goes to it.
  await userEvent.keyboard(' ');
  await expect.element(checkbox).not.toBeChecked();
  expect(onclick.mock.calls).toEqual([[true], [false]]);
  expect(listener).not.toHaveBeenCalled();
});

test('sends the older event with the new state when no callback is given', async () => {
  const listener = vi.fn();
  const screen = await render(Checkbox, { events: { click: listener }, props: { children } });
  await screen.getByText('Remember me').click();
  // The detail is the new state, not the browser's event.
  expect(listener.mock.calls.map(([event]) => event.detail)).toEqual([true]);
});

test('leaves the mixed state to its owner', async () => {
  const onclick = vi.fn();
  const screen = await render(Checkbox, { indeterminate: true, onclick, children });
  await screen.getByText('Remember me').click();
  // The click is reported as a wish to check the box, yet the icon stays mixed until the owner
  // changes `indeterminate`.
  expect(onclick).toHaveBeenCalledExactlyOnceWith(true);
  const icon = screen.container.querySelector('svg');
  expect(icon && colorName(getComputedStyle(icon).color)).toBe('input-checkbox-indeterminate');
});

test('tells why it is disabled, and does nothing then', async () => {
  const onclick = vi.fn();
  const props = { title: 'Select', disabledTooltip: 'In use', onclick, children };
  const screen = await render(Checkbox, props);
  await expect.element(screen.getByTitle('Select')).toBeVisible();
  await screen.rerender({ disabled: true });
  await expect.element(screen.getByTitle('In use')).toBeVisible();
  // The reason replaces the usual title and does not stand beside it.
  await expect.element(screen.getByTitle('Select')).not.toBeInTheDocument();
  // `force` clicks without waiting for the target to be enabled, which would not happen here.
  await screen.getByText('Remember me').click({ force: true });
  expect(onclick).not.toHaveBeenCalled();
});
