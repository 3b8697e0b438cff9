/*
 * Drives the dialog for custom picks as its user would: requests and withdrawals are sent through
 * the fake page, cards are chosen by pointer and keyboard, and the calls on window are checked.
 * The column rule is tested on CustomPick itself, without rendering. The number of cards in a
 * request matters, since from four on the details float and start closed.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import { CustomPick } from './CustomPick.svelte.ts';
import CustomPickDialog from './CustomPickDialog.svelte';

/**
 * Card n has the details "n GB", so a text found on the screen tells which card it belongs to. No
 * card is selected beforehand.
 */
const request = (id: number, count: number, canSelectMany = false) => ({
  id,
  title: 'size',
  items: Array.from({ length: count }, (_, index) => ({
    title: `Card ${index}`,
    sections: [{ title: 'Memory', content: `${index} GB` }],
  })),
  canSelectMany,
  hideItemSections: false,
});

beforeEach(() => {
  page.answer({ sendCustomPickItemsOnConfirmation: async () => {}, closeCustomPick: async () => {} });
});

test('the cards stand in two or three columns', () => {
  const columns = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10].map(
    count => new CustomPick(request(1, count), () => {}).columns,
  );
  // 4, 7 and 10 cards would leave one alone in a third row or later of three columns, so they get
  // two, as do 1 and 2.
  expect(columns).toEqual([2, 2, 3, 2, 3, 3, 2, 3, 3, 2]);
});

test('one card is chosen, by the keyboard too, once the pick before was withdrawn', async () => {
  const screen = await render(CustomPickDialog);
  page.send('showCustomPick:add', request(1, 5));
  await expect.element(screen.getByRole('button', { name: 'Card 4' })).toBeVisible();
  page.send('showCustomPick:cancel', 1);
  page.send('showCustomPick:add', request(2, 3));
  // The first request had five cards and this one has three, so Card 4 can disappear only with the
  // withdrawn pick.
  await expect.element(screen.getByRole('button', { name: 'Card 4' })).not.toBeInTheDocument();

  const ok = screen.getByRole('button', { name: 'Ok' });
  await expect.element(ok).toBeDisabled();
  // The dialog itself must have the focus first, so that a single Tab reaches Card 0.
  await expect.element(screen.getByRole('dialog')).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect
    .element(screen.getByRole('button', { name: 'Card 0' }))
    .toHaveAttribute('aria-pressed', 'true');
  // With three cards the details are open in place, and a click on them chooses Card 2. Card 0
  // gives way, as one card is allowed: the answer is [2].
  await screen.getByText('2 GB').click({ force: true });
  await ok.click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(window.sendCustomPickItemsOnConfirmation).toHaveBeenCalledExactlyOnceWith(2, [2]);
  expect(window.closeCustomPick).toHaveBeenLastCalledWith(2);
});

test('details beside a card select nothing, and stay where they were dragged', async () => {
  const screen = await render(CustomPickDialog);
  page.send('showCustomPick:add', request(3, 4, true));
  await screen.getByRole('button', { name: 'Show details' }).nth(1).click();
  const details = screen.getByLabelText('Card 1 details');
  await details.getByText('1 GB').click();
  await expect.element(screen.getByRole('button', { name: 'Ok' })).toBeDisabled();

  const { left } = details.element().getBoundingClientRect();
  const pointer = (type: string, movementX = 0) =>
    details.element().dispatchEvent(new PointerEvent(type, { movementX, pointerId: 1, bubbles: true }));
  // The dispatched events belong to no real pointer, and capturing an unknown pointer id would
  // throw.
  vi.spyOn(HTMLElement.prototype, 'setPointerCapture').mockReturnValue();
  pointer('pointerdown');
  pointer('pointermove', -20);
  pointer('pointerup');
  // Comes after the release and must not move anything: the details end up 20 pixels to the left,
  // not 40.
  pointer('pointermove', -20);
  await details.getByRole('button', { name: 'Close' }).click();
  await screen.getByRole('button', { name: 'Show details' }).nth(1).click();
  expect(details.element().getBoundingClientRect().left).toBe(left - 20);
  vi.restoreAllMocks();
});
