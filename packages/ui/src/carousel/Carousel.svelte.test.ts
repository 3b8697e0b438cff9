/*
 * Checks how the carousel moves by its arrows, the wheel, dragging and the keyboard focus.
 * `renderCarousel` puts it into a box of a chosen width and returns handles for the arrows and a
 * reader for the scroll position, which the tests compare with exact pixels. The numbers follow
 * from cards of 340 pixels with 12 between them: three cards take 1044.
 */
import '../theme.css';
import { createRawSnippet } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import Carousel from './Carousel.svelte';

/**
 * One mock for the whole file: the drag test counts its calls from zero, so no test before it may
 * click a card.
 */
const pressed = vi.fn();

/**
 * `name` is a function that returns the current card, not the card itself.
 */
const card = createRawSnippet<[unknown]>(name => ({
  render: () => `<button>${name()}</button>`,
  setup: element => element.addEventListener('click', pressed),
}));

async function renderCarousel(width = 360, cards = ['One', 'Two', 'Three']) {
  const target = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => target.remove());
  target.style.width = `${width}px`;
  const screen = await render(Carousel, { target, props: { cards, card, cardWidth: 340 } });
  const viewport = screen.getByLabelText('Carousel container').element();
  const arrow = (name: string) => {
    const element = screen.getByRole('button', { name }).element();
    return {
      // Dispatched directly, so that an arrow which no longer takes the pointer can still be
      // pressed at the end of the way.
      press: () => element.dispatchEvent(new MouseEvent('click', { bubbles: true })),
      shown: () => getComputedStyle(element).pointerEvents !== 'none',
    };
  };
  return {
    screen,
    target,
    viewport,
    left: arrow('Scroll left'),
    right: arrow('Scroll right'),
    // Takes the first whole number from the inline style of the moving element and turns its sign,
    // so -352 gives 352. Without a number the result is 0. The `+ 0` turns -0 into 0, because
    // `toBe` tells the two apart.
    position: () => Number(/-?\d+/.exec(viewport.firstElementChild?.getAttribute('style') ?? '')) * -1 + 0,
  };
}

test('the arrows move by one card within the limits, which follow the width', async () => {
  const { target, left, right, position } = await renderCarousel();
  const press = async (arrow: typeof left): Promise<number> => {
    arrow.press();
    // Gives Svelte the microtask in which it writes the new state to the page.
    await Promise.resolve();
    return position();
  };
  expect([left.shown(), right.shown()]).toEqual([false, true]);
  // One step is 340 + 12 = 352. The second would reach 704, but 1044 - 360 = 684 is the end. On
  // the way back, 684 - 352 = 332, and the next step stops at 0.
  expect([await press(right), await press(right), await press(right)]).toEqual([352, 684, 684]);
  expect([left.shown(), right.shown()]).toEqual([true, false]);
  expect([await press(left), await press(left), await press(left)]).toEqual([332, 0, 0]);

  await press(right);
  target.style.width = '1080px';
  // 1080 pixels hold all 1044, so the position has to return to 0. The change of size is noticed a
  // little later, hence the wait.
  await vi.waitFor(() => expect(position()).toBe(0));
  expect([left.shown(), right.shown()]).toEqual([false, false]);
});

// Sideways and downward movement of the wheel, then the expected position. In these cases 100
// sideways moves by a quarter, 25, and an equal share of both directions counts as vertical.
test.each([
  [100, 0, 25],
  [0, 100, 0],
  [50, 50, 0],
])(
  'a wheel event of %i, %i moves to %i and is kept from the page only then',
  async (deltaX, deltaY, moved) => {
    const { viewport, position } = await renderCarousel();
    const pageWheel = vi.fn();
    window.addEventListener('wheel', pageWheel);
    // Without `cancelable` the carousel could not prevent the default, and `defaultPrevented`
    // would stay false.
    const event = new WheelEvent('wheel', { deltaX, deltaY, bubbles: true, cancelable: true });
    viewport.dispatchEvent(event);
    window.removeEventListener('wheel', pageWheel);
    await vi.waitFor(() => expect(position()).toBe(moved));
    expect(event.defaultPrevented).toBe(moved > 0);
    expect(pageWheel).toHaveBeenCalledTimes(moved > 0 ? 0 : 1);
  },
);

test('follows a drag until the button is released, without pressing what the card holds', async () => {
  const { screen, viewport, left, position } = await renderCarousel();
  const one = screen.getByRole('button', { name: 'One' });
  const mouse = (type: string, clientX: number) =>
    new MouseEvent(type, { clientX, detail: 1, bubbles: true, cancelable: true });
  one.element().dispatchEvent(mouse('mousedown', 100));
  // Moves and release are sent to the document, as when the pointer has left the card during the
  // drag.
  document.dispatchEvent(mouse('mousemove', 50));
  document.dispatchEvent(mouse('mouseup', 50));
  // A browser sends this click after the button is released; it has to be swallowed, or each drag
  // would press the card's button.
  one.element().dispatchEvent(mouse('click', 50));
  // Comes after the release: if it still counted, the position would be 100 and not 50.
  document.dispatchEvent(mouse('mousemove', 0));
  await vi.waitFor(() => expect(position()).toBe(50));
  expect(viewport.className).not.toContain('grabbing');
  expect(pressed).not.toHaveBeenCalled();

  // Returns to the start, since 50 - 352 is below 0. The click that follows shows that only the
  // one after the drag was swallowed.
  left.press();
  await one.click();
  expect(pressed).toHaveBeenCalledOnce();
});

test('brings the card into view that the keyboard focus enters', async () => {
  const { screen } = await renderCarousel();
  const three = screen.getByRole('button', { name: 'Three' });
  // The third card begins at 2 times 352 = 704, beyond the 360 pixels in view.
  await expect.element(three).not.toBeInViewport();
  await userEvent.tab();
  // Other buttons may come first, so Tab is repeated until the card is reached.
  while (document.activeElement !== three.element()) await userEvent.tab();
  await expect.element(three).toBeInViewport({ ratio: 1 });
});

test('shows no arrows without cards', async () => {
  const { left, right } = await renderCarousel(360, []);
  expect([left.shown(), right.shown()]).toEqual([false, false]);
});
