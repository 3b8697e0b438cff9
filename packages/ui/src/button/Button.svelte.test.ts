/*
 * Checks the button component in a browser: its colors, its accessible state, its focus ring and
 * how clicks reach its owner. Colors are read from computed styles and turned into the names of
 * theme colors by `colorName`, so the tests expect names and not color values. The click tests
 * cover the `onclick` callback, the older `click` event, and the pause that follows a change of
 * `action`, for which the timers are faked.
 */
import '../theme.css';
import { faPlay } from '@fortawesome/free-solid-svg-icons';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { nameColors } from '../testing/nameColors.ts';
import { text } from '../testing/text.ts';
import type { ActionButtonType } from './ActionButtonType.ts';
import Button from './Button.svelte';

const children = text('Save');

/**
 * The `flatMap` adds 4 types times 4 parts, 16 names such as `button-link-hover-bg`, to the 8
 * written out above it.
 */
const colorName = nameColors([
  'button-disabled-bg',
  'button-disabled-text',
  'button-tab-border',
  'button-tab-border-selected',
  'button-tab-text',
  'button-tab-text-selected',
  'button-focus-ring',
  'button-focus-ring-danger',
  ...['primary', 'secondary', 'danger', 'link'].flatMap(type =>
    ['bg', 'hover-bg', 'text', 'border'].map(part => `button-${type}-${part}`),
  ),
]);

/**
 * Gives the names of background, text and border color, in this order. The bottom border stands
 * for the whole border, since it is the one side that a tab draws as well.
 */
function look(button: Element): string {
  const { backgroundColor, color, borderBottomColor } = getComputedStyle(button);
  return [backgroundColor, color, borderBottomColor].map(colorName).join(' ');
}

const INACTIVE = 'button-disabled-bg button-disabled-text transparent';

// Each row pairs the expected look with the props that lead to it. A pressed button keeps the
// hover background and takes the border color of a selected tab; a pressed tab that is not
// selected changes its border but not its text. In the last two rows, being disabled wins over
// both `pressed` and `selected`.
test.each<
  [string, Partial<{ type: ActionButtonType; selected: boolean; pressed: boolean; disabled: boolean }>]
>([
  ['button-primary-bg button-primary-text button-primary-border', {}],
  ['button-primary-hover-bg button-primary-text button-tab-border-selected', { pressed: true }],
  ['button-secondary-bg button-secondary-text button-secondary-border', { type: 'secondary' }],
  ['button-danger-hover-bg button-danger-text button-tab-border-selected', { type: 'danger', pressed: true }],
  ['button-link-bg button-link-text transparent', { type: 'link', pressed: false }],
  ['transparent button-tab-text button-tab-border', { type: 'tab', selected: false }],
  ['transparent button-tab-text-selected button-tab-border-selected', { type: 'tab', selected: true }],
  ['transparent button-tab-text button-tab-border-selected', { type: 'tab', selected: false, pressed: true }],
  [INACTIVE, { type: 'danger', pressed: true, disabled: true }],
  [INACTIVE, { type: 'tab', selected: true, disabled: true }],
])('has the look %s', async (expected, { type, selected = false, ...props }) => {
  const screen = await render(Button, { type: type ?? 'primary', selected, ...props, children });
  expect(look(screen.getByRole('button').element())).toBe(expected);
  // An unselected button has no `aria-current` at all, which reads as null, instead of the value
  // `false`.
  expect(screen.getByRole('button').element().ariaCurrent).toBe(selected ? 'true' : null);
});

test('draws the ring of its type around a button that the keyboard focused', async () => {
  const screen = await render(Button, { type: 'danger', children });
  const button = screen.getByRole('button').element();
  // `focusVisible` asks for the ring; without it the browser decides by itself whether a focus set
  // by script shows one.
  button.focus({ focusVisible: true });
  const { outlineWidth, outlineOffset, outlineStyle, outlineColor } = getComputedStyle(button);
  expect([outlineWidth, outlineOffset, outlineStyle]).toEqual(['2px', '2px', 'solid']);
  expect(colorName(outlineColor)).toBe('button-focus-ring-danger');
});

test('holds its text where others take the room', async () => {
  const { container, getByRole } = await render(Button, { children });
  // In a flex row without width the button shrinks to its minimum, so its text would stick out if
  // that minimum did not cover the content.
  container.style.cssText = 'display: flex; width: 0';
  const button = getByRole('button').element();
  expect(button.scrollWidth).toBeLessThanOrEqual(button.clientWidth);
});

test('is a plain enabled button without properties', async () => {
  const screen = await render(Button);
  const button = screen.getByRole('button');
  await expect.element(button).toBeEnabled();
  // `aria-disabled` and `aria-busy` are written out even when false, while `aria-pressed` and
  // `aria-current` are left off until they are asked for.
  await expect.element(button).toHaveAttribute('aria-disabled', 'false');
  await expect.element(button).toHaveAttribute('aria-busy', 'false');
  await expect.element(button).not.toHaveAttribute('aria-pressed');
  await expect.element(button).not.toHaveAttribute('aria-current');
  await expect.element(button).toHaveStyle({ cursor: 'pointer' });
});

test('is busy, disabled and shows a spinner in place of the icon while its action runs', async () => {
  const screen = await render(Button, { inProgress: true, pressed: true, icon: faPlay, children });
  const button = screen.getByRole('button');
  await expect.element(button).toBeDisabled();
  await expect.element(button).toHaveAttribute('aria-busy', 'true');
  await expect.element(button).toHaveAttribute('aria-pressed', 'true');
  await expect.element(button).toHaveStyle({ cursor: 'wait' });
  await expect.element(button.getByRole('status', { name: 'Loading' })).toBeVisible();
  // Exactly one drawing: the spinner has replaced the play icon and does not stand beside it.
  expect(button.element().querySelectorAll('svg')).toHaveLength(1);

  // The action is still running, so this shows that the disabled cursor goes before the waiting
  // one.
  await screen.rerender({ disabled: true });
  await expect.element(button).toHaveStyle({ cursor: 'not-allowed' });
});

test('refuses to be created as an icon without a name', async () => {
  const message = 'Icon-only buttons must have an aria-label for accessibility';
  // The async function turns an error thrown during rendering into a rejected promise, which the
  // matcher can examine.
  await expect(async () => render(Button, { icon: faPlay })).rejects.toThrow(message);
  const screen = await render(Button, { icon: faPlay, 'aria-label': 'Start' });
  await expect.element(screen.getByRole('button', { name: 'Start' })).toBeVisible();
});

test('falls back to the primary look for a type that it does not know', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // `JSON.parse` returns `any`, so a value outside the union gets past the type check, as it could
  // from an untyped caller.
  const props: { type: ActionButtonType } = JSON.parse('{ "type": "unknown-type" }');
  const screen = await render(Button, { ...props, selected: false });
  // Only the start of the look is compared: the background settles which type was taken.
  expect(look(screen.getByRole('button').element())).toMatch(/^button-primary-bg/);
  expect(warn).toHaveBeenCalledWith('Unknown button type: unknown-type, falling back to primary');
});

test('sends the older event only when no callback is given', async () => {
  const listener = vi.fn();
  const onclick = vi.fn();
  const screen = await render(Button, { events: { click: listener }, props: { children } });
  const button = screen.getByRole('button');
  await button.click();
  expect(listener).toHaveBeenCalledOnce();
  // The older event is not the browser's own: it carries that one in its `detail`, which would be
  // a number on a plain click.
  expect(listener.mock.lastCall?.[0].detail).toBeInstanceOf(MouseEvent);

  // The listener stays attached, so from here both could be told of a click; its count has to
  // remain at one.
  await screen.rerender({ onclick });
  await button.click();
  expect(onclick).toHaveBeenCalledOnce();
  expect(listener).toHaveBeenCalledOnce();
});

// The numbers are the `detail` of the click event, which is 0 for a key and counts up within a
// double click, and the length of the pause.
test.each([
  ['a click', 1, 250],
  ['a key', 0, 500],
  ['the second half of a double click', 2, 500],
])('when its action has changed, %s (%i) counts only after %i ms', async (_, detail, pause) => {
  // Faked before the render, so that a timer started by the component is caught. Only these two
  // functions are replaced; everything else that is timed goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const onclick = vi.fn();
  const screen = await render(Button, { action: 'Start', onclick, children });
  // The first render has no earlier action to differ from; the pause begins with this change.
  await screen.rerender({ action: 'Stop' });
  // A dispatched event lets the test choose `detail` and arrives at once, without waiting for the
  // button to be ready.
  const click = () =>
    screen
      .getByRole('button')
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  // In the first row, the click at 249 ms is dropped and the one at 250 ms counts. This also shows
  // that a dropped click does not start the pause anew.
  vi.advanceTimersByTime(pause - 1);
  click();
  expect(onclick).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  click();
  expect(onclick).toHaveBeenCalledOnce();
});
