/*
 * Renders the status square for a range of states and compares its colours, border and content
 * with a table of expectations. The square is found by its title, which is the status itself.
 * Colours are translated back to theme names before they are compared.
 */
import '../theme.css';
import { faCube } from '@fortawesome/free-solid-svg-icons';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import ContainerIcon from '../icons/ContainerIcon.svelte';
import { nameColors } from '../testing/nameColors.ts';
import StatusIcon from './StatusIcon.svelte';

const colorName = nameColors([
  'status-running',
  'status-starting',
  'status-degraded',
  'status-not-running',
  'status-contrast',
]);

// Each row gives the status, fill, text colour, border width and content. Statuses are matched by
// case: 'running' gets the outlined look, not the filled one of 'RUNNING'. While something is
// being deleted or updated, the spinner takes the icon's place and the border goes.
test.each([
  ['RUNNING', 'status-running', 'status-contrast', '0px', 'icon'],
  ['USED', 'status-running', 'status-contrast', '0px', 'icon'],
  ['STARTING', 'status-starting', 'status-contrast', '0px', 'icon'],
  ['DEGRADED', 'status-degraded', 'status-contrast', '0px', 'icon'],
  ['CREATED', 'transparent', 'status-not-running', '2px', 'icon and star'],
  ['running', 'transparent', 'status-not-running', '2px', 'icon'],
  ['DELETING', 'transparent', 'status-not-running', '0px', 'spinner'],
  ['UPDATING', 'transparent', 'status-not-running', '0px', 'spinner'],
])('%s', async (status, fill, color, border, content) => {
  const screen = await render(StatusIcon, { status, icon: ContainerIcon });
  const square = screen.getByTitle(status).element();
  const style = getComputedStyle(square);
  expect([colorName(style.backgroundColor), colorName(style.color), style.borderTopWidth]).toEqual([
    fill,
    color,
    border,
  ]);
  expect(screen.getByRole('status', { name: 'Loading' }).elements()).toHaveLength(
    content === 'spinner' ? 1 : 0,
  );
  // Counts only drawings below a direct child that is hidden from assistive technology, so the
  // spinner, a named status, is not taken for an icon.
  expect(square.querySelectorAll(':scope > [aria-hidden] svg')).toHaveLength(content === 'spinner' ? 0 : 1);
  expect(screen.container.querySelectorAll('radialGradient')).toHaveLength(
    content === 'icon and star' ? 1 : 0,
  );
});

// The outline is 2 px wide and must not add to the size, or icons in a list would not line up.
test('a filled and an outlined square have the same size, and a glyph of the font-icon set is shown', async () => {
  const sizes = [];
  for (const status of ['RUNNING', 'STOPPED']) {
    const screen = await render(StatusIcon, { status, icon: faCube });
    expect(screen.container.querySelector('svg')).toBeVisible();
    // Both squares are on the page by the second round; their different titles keep the lookup
    // unambiguous.
    sizes.push(screen.getByTitle(status).element().getBoundingClientRect().width);
  }
  expect(sizes[0]).toBe(sizes[1]);
});
