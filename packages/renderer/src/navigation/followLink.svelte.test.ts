/*
 * Real clicks on an element inside a link show which addresses the router takes over and which it
 * leaves alone, in which case it remains at "/".
 */
import { get } from 'svelte/store';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { followLink } from './followLink.ts';
import { router } from './Router.ts';

const stay = (event: Event): void => event.preventDefault();

beforeEach(() => {
  router.goto('/');
  // followLink has to be added before stay: it ignores events whose default is already prevented,
  // so the other way round no link would lead anywhere.
  window.addEventListener('click', followLink);
  // The test's own page must not be left.
  window.addEventListener('click', stay);
});
afterEach(() => {
  window.removeEventListener('click', followLink);
  window.removeEventListener('click', stay);
  document.body.replaceChildren();
});

test.each([
  ['<a href="/images/pull?a=b"><b>Pull</b></a>', '/images/pull?a=b'],
  ['<a href="https://example.com/images"><b>Elsewhere</b></a>', '/'],
  ['<a href="//example.com/images"><b>Elsewhere</b></a>', '/'],
  ['<a href="#top"><b>Top</b></a>', '/'],
  ['<a href="/images" onclick="event.preventDefault()"><b>Handled</b></a>', '/'],
])('%s leads to %s', (markup, url) => {
  document.body.innerHTML = markup;
  document.querySelector('b')?.click();
  expect(get(router).url).toBe(url);
});
