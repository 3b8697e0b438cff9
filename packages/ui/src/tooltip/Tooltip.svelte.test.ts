/*
 * Drives the tooltip component in a browser, by pointer, by focus and by the window's
 * `tooltip-hide` and `tooltip-show` events. `show` renders a trigger and hovers its first button;
 * the tests then wait for the popup to come or go. The locators `tip` and `first` look their
 * elements up anew at each use, so they can be shared. The count of open menus belongs to a module
 * and outlasts a test, unless it is reset.
 */
import { type ComponentProps, createRawSnippet } from 'svelte';
import { afterEach, describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import '../theme.css';
import Tooltip from './Tooltip.svelte';
import { resetTooltipHideCount } from './tooltipHidden.ts';

/**
 * A raw snippet has to render a single root element, so the text is one tag with all that it
 * holds.
 */
const html = (text: string) => createRawSnippet(() => ({ render: () => text }));
const trigger = html('<div><button aria-describedby="own">First</button><button>Second</button></div>');
const tip = page.getByRole('tooltip');
const first = page.getByRole('button', { name: 'First' });

async function show(props: ComponentProps<typeof Tooltip>) {
  const screen = await render(Tooltip, { children: trigger, ...props });
  await userEvent.hover(first);
  return screen;
}

afterEach(async () => {
  resetTooltipHideCount();
  // The pointer keeps its place between tests, and hovering where it already is would be no entry.
  await userEvent.unhover(document.body);
});

test('shows while the pointer is over the trigger, and describes its first focusable element', async () => {
  await show({ tip: 'Starts the container' });
  await expect.element(tip).toHaveTextContent('Starts the container');
  await expect.element(first).toHaveAttribute('aria-describedby', tip.element().id);
  expect(tip.element().id).toMatch(/^kx-tooltip-\d+$/);

  await userEvent.unhover(first);
  await expect.element(tip).not.toBeInTheDocument();
  await expect.element(first).not.toHaveAttribute('aria-describedby');
});

test('stays while the focus moves inside the trigger', async () => {
  await render(Tooltip, { children: trigger, tip: 'Help' });
  const outside = document.body.appendChild(document.createElement('button'));
  await userEvent.tab();
  await expect.element(first).toHaveFocus();
  await expect.element(tip).toBeVisible();
  // Moves on to the second button, which is still inside the trigger.
  await userEvent.tab();
  await expect.element(tip).toBeVisible();
  outside.focus();
  await expect.element(tip).not.toBeInTheDocument();
  outside.remove();
});

test('hides while a menu is open and waits for the next pointer entry', async () => {
  await show({ tip: 'Help' });
  // Two menus are counted, so one show event still leaves one open: 2 - 1 = 1.
  window.dispatchEvent(new Event('tooltip-hide'));
  window.dispatchEvent(new Event('tooltip-hide'));
  await expect.element(tip).not.toBeInTheDocument();
  window.dispatchEvent(new Event('tooltip-show'));
  await userEvent.unhover(first);
  await userEvent.hover(first);
  await expect.element(tip).not.toBeInTheDocument();
  // The count is 0 again, but the pointer came in before that, and the tip waits for a new entry.
  window.dispatchEvent(new Event('tooltip-show'));
  await expect.element(tip).not.toBeInTheDocument();
  await userEvent.unhover(first);
  await userEvent.hover(first);
  await expect.element(tip).toBeVisible();
});

test('comes back with its text while the pointer stays', async () => {
  const screen = await show({ tip: 'Help' });
  // The pointer stays put from here on: the props alone take the tip away and bring it back.
  await screen.rerender({ tip: '' });
  await expect.element(tip).not.toBeInTheDocument();
  await expect.element(first).not.toHaveAttribute('aria-describedby');
  await screen.rerender({ tipSnippet: html('<i>Rich help</i>') });
  await expect.element(tip).toHaveTextContent('Rich help');
  await screen.rerender({ tip: 'Plain help' });
  await expect.element(tip).toHaveTextContent('Plain help');
});

describe('position', () => {
  const GAP = 8;
  const trigger = html(
    '<button style="position: fixed; left: 150px; top: 200px; width: 100px; height: 60px">First</button>',
  );

  // `side` is where the tip ends up when several flags compete, and `aligned` the edge that it
  // then shares with the trigger.
  test.for([
    { flags: {}, side: 'top', aligned: undefined },
    { flags: { top: true, left: true }, side: 'top', aligned: undefined },
    { flags: { topLeft: true, bottomRight: true }, side: 'top', aligned: 'left' },
    { flags: { bottomRight: true }, side: 'bottom', aligned: 'right' },
    { flags: { left: true, right: true }, side: 'left', aligned: undefined },
  ] as const)('$flags', async ({ flags, side, aligned }) => {
    await show({ tip: 'Tip', children: trigger, ...flags });
    const layer = tip.element().parentElement;
    await expect.element(layer).toHaveStyle({ opacity: '1' });
    const tipBox = layer?.getBoundingClientRect() ?? new DOMRect();
    const box = first.element().getBoundingClientRect();
    const gaps = {
      top: box.top - tipBox.bottom,
      bottom: tipBox.top - box.bottom,
      left: box.left - tipBox.right,
    };
    // With 0 digits, a difference below half a pixel passes, which leaves room for rounded
    // positions.
    expect(gaps[side]).toBeCloseTo(GAP, 0);
    if (aligned) expect(tipBox[aligned]).toBeCloseTo(box[aligned], 0);
  });

  test('goes below a trigger at the top edge and stays inside the window', async () => {
    const corner = html('<button style="position: fixed; left: 0; top: 0">First</button>');
    await show({ tip: 'A text that is wider than the button in the corner', children: corner });
    const layer = tip.element().parentElement;
    await expect.element(layer).toHaveStyle({ opacity: '1' });
    const box = layer?.getBoundingClientRect();
    // Centred on so narrow a button, the tip would begin left of the window, so it is pushed in to
    // 5 pixels from the edge.
    expect(box?.left).toBe(5);
    expect(box?.top).toBeGreaterThanOrEqual(first.element().getBoundingClientRect().bottom);
  });
});

test('shows for a disabled button too', async () => {
  // A disabled button can't take the focus, which leaves the pointer as the way to its tip.
  await show({ tip: 'No engine is running', children: html('<button disabled>First</button>') });
  await expect.element(tip).toBeVisible();
});
