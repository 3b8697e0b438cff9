/*
 * Tests the attachment without a component: `attach` calls it on a plain button, as Svelte would
 * on an element in a template, and keeps the function that detaches it. Pointer, keys and window
 * events then open and close the popup, which is found by its role. Most checks wait for the
 * popup, while those of the attributes read them at once.
 */
import { flushSync } from 'svelte';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type TipProvider, type TooltipOptions, tooltip } from './tooltipAttachment.svelte.ts';
import { resetTooltipHideCount } from './tooltipHidden.ts';

const tip = page.getByRole('tooltip');
let button: HTMLButtonElement;
let detach: (() => void) | undefined;

function attach(text: string | TipProvider, element: HTMLElement = button, options?: TooltipOptions) {
  detach = tooltip(text, options)(element) ?? undefined;
  // Runs the effect that watches the text now, rather than after the test has gone on.
  flushSync();
}

beforeEach(() => {
  button = document.body.appendChild(document.createElement('button'));
  button.textContent = 'Delete';
});

afterEach(async () => {
  // Closes a popup that is still open and ends the listeners before the page is emptied. A test
  // may have detached already; hiding again then does nothing.
  detach?.();
  document.body.replaceChildren();
  resetTooltipHideCount();
  await userEvent.unhover(document.body);
});

test('keeps the descriptions that the element already has', async () => {
  button.setAttribute('aria-describedby', 'own-description');
  attach('Deletes the image');
  await userEvent.hover(button);
  await expect.element(tip).toHaveTextContent('Deletes the image');
  expect(button.getAttribute('aria-describedby')).toBe(`own-description ${tip.element().id}`);
  // Detaching closes an open tip too, and takes out just its own id.
  detach?.();
  await expect.element(tip).not.toBeInTheDocument();
  expect(button.getAttribute('aria-describedby')).toBe('own-description');
});

test('follows the text, and is no description where it repeats the name', async () => {
  let text = $state('Cannot delete a used image');
  button.setAttribute('aria-label', 'Delete Image');
  attach(() => text);
  await userEvent.hover(button);
  const { id } = tip.element();
  expect(button.getAttribute('aria-describedby')).toBe(id);

  // Both sides are trimmed before they are compared, so this equals the `aria-label`: the tip
  // stays on screen, but describes nothing.
  text = ' Delete Image ';
  flushSync();
  await expect.element(tip).toHaveTextContent('Delete Image');
  // The id belongs to the attachment and outlives a change of the text.
  expect(tip.element().id).toBe(id);
  expect(button.hasAttribute('aria-describedby')).toBe(false);

  text = '';
  flushSync();
  await expect.element(tip).not.toBeInTheDocument();
});

test('Escape dismisses it until the next entry', async () => {
  attach('Deletes the image');
  await userEvent.tab();
  await expect.element(tip).toBeVisible();
  // Other keys leave it open.
  await userEvent.keyboard('{Shift}');
  await expect.element(tip).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(tip).not.toBeInTheDocument();
  // The focus is still on the button, and the pointer's coming counts as a new entry.
  await userEvent.hover(button);
  await expect.element(tip).toBeVisible();
});

test('is gone as soon as a menu opens', async () => {
  attach('Deletes the image');
  await userEvent.hover(button);
  await expect.element(tip).toBeVisible();
  window.dispatchEvent(new Event('tooltip-hide'));
  // Asked without waiting: the popup has to be gone by the time the event has been dispatched.
  expect(document.querySelector('[role=tooltip]')).toBeNull();
  expect(button.hasAttribute('aria-describedby')).toBe(false);
});

test('describes the control inside a container', async () => {
  const container = document.body.appendChild(document.createElement('div'));
  container.append(button);
  // The container has the listeners, and entering the button enters it as well. The description
  // still goes to the button, which is what takes the focus.
  attach('Deletes the image', container, { placement: 'bottom' });
  await userEvent.hover(button);
  await expect.element(tip).toBeVisible();
  expect(button.getAttribute('aria-describedby')).toBe(tip.element().id);
  expect(container.hasAttribute('aria-describedby')).toBe(false);
  expect(tip.element().getBoundingClientRect().top).toBeGreaterThan(button.getBoundingClientRect().bottom);
});
