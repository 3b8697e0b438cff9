/*
 * Checks one entry of the settings navigation as a link, as a collapsible section and as a row
 * with icons. State is read from the link's ARIA attributes, while colours and column widths are
 * taken from computed layout and therefore need the theme. Props are changed by rerendering the
 * same entry, so the later checks also show that it reacts to updates.
 */
import '../theme.css';
import { faCube, faLink } from '@fortawesome/free-solid-svg-icons';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { nameColors } from '../testing/nameColors.ts';
import SettingsNavItem from './SettingsNavItem.svelte';

/**
 * Turns a computed colour back into the theme name it stands for, so that expectations name
 * colours and don't repeat their values.
 */
const colorName = nameColors([
  'secondary-nav-bg',
  'secondary-nav-selected-highlight',
  'secondary-nav-selected-bg',
  'secondary-nav-text',
  'secondary-nav-text-selected',
]);

const entry = { title: 'Preferences', href: '#preferences' };

test('each click toggles the section, then tells the owner', async () => {
  // Starts undefined, which the link must announce as 'false', not leave out.
  let expanded = $state<boolean>();
  const states: unknown[] = [];
  const screen = await render(SettingsNavItem, {
    ...entry,
    section: true,
    get expanded() {
      return expanded;
    },
    set expanded(value) {
      expanded = value;
    },
    // Reads the bound variable at the moment of the call. The result [true, false] therefore
    // proves that the toggle is written back before the owner hears of it.
    onClick: () => states.push(expanded),
  });
  const link = screen.getByRole('link', { name: 'Preferences' });
  await expect.element(link).toHaveAttribute('aria-expanded', 'false');
  await link.click();
  await expect.element(link).toHaveAttribute('aria-expanded', 'true');
  await expect.element(screen.getByTitle('Preferences')).toHaveAttribute('href', '#preferences');
  expect(link.element().querySelector('svg')).toHaveClass('rotate-90');
  // The click has left the focus on the link, so Enter activates it a second time and closes the
  // section.
  await userEvent.keyboard('{Enter}');
  expect(states).toEqual([true, false]);
});

test('announces its valid shortcuts only', async () => {
  // Silences the console and counts the complaints: 'Cmd+K' is rejected in the first render and
  // again after the rerender, which makes two. 'Control+K' beside it is kept.
  const error = vi.spyOn(console, 'error').mockReturnValue();
  const onKeyDown = vi.fn();
  const screen = await render(SettingsNavItem, { ...entry, ariaKeyShortcuts: 'Control+K Cmd+K', onKeyDown });
  const link = screen.getByRole('link');
  await expect.element(link).toHaveAttribute('aria-keyshortcuts', 'Control+K');
  await screen.rerender({ ariaKeyShortcuts: 'Cmd+K' });
  await expect.element(link).not.toHaveAttribute('aria-keyshortcuts');
  expect(error).toHaveBeenCalledTimes(2);
  error.mockRestore();
  // Key events go to the focused element, so without this the handler would not be reached.
  link.element().focus();
  await userEvent.keyboard('a');
  expect(onKeyDown).toHaveBeenCalledOnce();
});

// Expected are the left border, the background and the text, in this order. An unselected row has
// no background of its own, but its border takes the colour of the navigation behind it.
test.each([
  [true, ['secondary-nav-selected-highlight', 'secondary-nav-selected-bg', 'secondary-nav-text-selected']],
  [false, ['secondary-nav-bg', 'transparent', 'secondary-nav-text']],
])('selected: %j', async (selected, colors) => {
  const screen = await render(SettingsNavItem, { ...entry, selected });
  const row = screen.container.querySelector('[data-settings-nav-row]');
  const style = row && getComputedStyle(row);
  expect(
    [style?.borderLeftColor, style?.backgroundColor, style?.color].map(color => colorName(color ?? '')),
  ).toEqual(colors);
});

test('a long title leaves the icons their columns', async () => {
  const title = 'A title far too long for the narrow navigation';
  const props = { ...entry, title, icon: faCube, iconRight: faLink };
  const screen = await render(SettingsNavItem, props);
  screen.container.style.width = '200px';
  // The icon's parent is its column. Its width must stay at 16 px on the left and 12 px on the
  // right although the title wants more room than the 200 px offer.
  const [left, right] = [...screen.container.querySelectorAll('svg')].map(
    icon => icon.parentElement?.offsetWidth,
  );
  expect([left, right]).toEqual([16, 12]);
  const text = screen.container.querySelector('[data-settings-nav-title]');
  // A height of 30 px parts one line from several: the title stays on a single line at first and
  // wraps once the entry is a child.
  expect(text?.getBoundingClientRect().height).toBeLessThan(30);
  await screen.rerender({ child: true });
  expect(text?.getBoundingClientRect().height).toBeGreaterThan(30);
});
