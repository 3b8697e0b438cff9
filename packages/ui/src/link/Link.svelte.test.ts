/*
 * Checks that Link answers to mouse and keyboard alike, and reports through `onclick` or, without
 * it, through a `click` event.
 */
import { faCube } from '@fortawesome/free-solid-svg-icons';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { text } from '../testing/text.ts';
import Link from './Link.svelte';

test('acts on a click, Enter and Space, and on no other key', async () => {
  const onclick = vi.fn();
  const screen = await render(Link, { onclick, icon: faCube, children: text('redis') });
  const link = screen.getByRole('link', { name: 'redis' });
  await link.click();
  expect(onclick).toHaveBeenCalledTimes(1);
  link.element().focus();
  // The blank after {Enter} is a press of Space, so two calls join the first one.
  await userEvent.keyboard('{Enter} ');
  expect(onclick).toHaveBeenCalledTimes(3);
  await userEvent.keyboard('a{Escape}{Tab}');
  expect(onclick).toHaveBeenCalledTimes(3);
});

test('without a callback it emits its clicks', async () => {
  const click = vi.fn();
  const screen = await render(Link, {
    props: { 'aria-label': 'Back', children: text('Pods') },
    events: { click },
  });
  await screen.getByRole('link', { name: 'Back' }).click();
  // Needs the focus that the click has left on the link; together they make two events.
  await userEvent.keyboard('{Enter}');
  expect(click).toHaveBeenCalledTimes(2);
});
