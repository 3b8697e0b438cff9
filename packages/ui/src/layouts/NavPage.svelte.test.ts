/*
 * Renders NavPage in the browser and checks its search: the term shared with the owner, the
 * actions in the same row, the room left for a long list, and the status that tells how much was
 * found. Where a test rerenders, it changes some props of the page already shown.
 */
import '../theme.css';
import { createRawSnippet } from 'svelte';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { text } from '../testing/text.ts';
import NavPage from './NavPage.svelte';

test('a list page finds its search term in the owner and writes it back', async () => {
  const owner = $state({ searchTerm: 'web' });
  const screen = await render(NavPage, {
    title: 'port forwarding',
    // The getter and setter act as a two-way binding: what is typed lands in `owner`, and a change
    // there shows in the field.
    get searchTerm() {
      return owner.searchTerm;
    },
    set searchTerm(term) {
      owner.searchTerm = term;
    },
  });
  const field = screen.getByRole('textbox', { name: 'search port forwarding' });
  await expect.element(field).toHaveValue('web');
  await field.fill('redis');
  expect(owner.searchTerm).toBe('redis');
  owner.searchTerm = '';
  await expect.element(field).toHaveValue('');
});

test('the bottom actions come and go with the search row, the tab row with its tabs', async () => {
  const props = { title: 'pods', bottomAdditionalActions: text('Delete selected') };
  const screen = await render(NavPage, { ...props, searchEnabled: false });
  await expect.element(screen.getByRole('region', { name: 'search' })).not.toBeInTheDocument();
  await expect.element(screen.getByText('Delete selected')).not.toBeInTheDocument();
  // Names only the props that change; the actions given at the first render are kept and now
  // appear.
  await screen.rerender({ searchEnabled: true, tabs: text('Running') });
  await expect.element(screen.getByRole('region', { name: 'search' })).toHaveTextContent('Delete selected');
  await expect.element(screen.getByText('Running')).toBeVisible();
});

test('a long list scrolls inside the page, back to its start for a search, and leaves actions in two rows their room', async () => {
  const block = (height: number) =>
    createRawSnippet(() => ({ render: () => `<div><div style="height: ${height}px"></div></div>` }));
  const props = { title: 'pods', content: block(2000), bottomAdditionalActions: block(90) };
  const screen = await render(NavPage, props);
  // Of these 300 pixels the search row takes more than 90, as its actions are that high, and the
  // list must scroll in what remains.
  screen.container.style.height = '300px';
  const region = screen.getByRole('region', { name: 'content' }).element();
  expect(region.scrollHeight).toBe(2000);
  expect(region.clientHeight).toBeLessThan(200);
  expect(screen.getByRole('region', { name: 'search' }).element().clientHeight).toBeGreaterThan(90);

  // Starts away from 0, so that the check below proves the jump.
  region.scrollTop = 1000;
  await screen.getByRole('textbox').fill('web');
  expect(region.scrollTop).toBe(0);
});

test('a search says what it has found once the user has typed, and not again while that changes', async () => {
  // Fakes the timeouts alone and leaves the other clocks running.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const screen = await render(NavPage, { title: 'pods', foundCount: 20 });
  const status = screen.getByRole('status');
  const field = screen.getByRole('textbox');
  await field.fill('we');
  vi.advanceTimersByTime(900);
  await field.fill('web');
  await screen.rerender({ foundCount: 3 });
  // Now 1800 ms have passed since 'we' but only 900 since 'web'. The status is still empty, so
  // typing starts the wait afresh; 100 ms more complete it.
  vi.advanceTimersByTime(900);
  expect(status.element().textContent).toBe('');
  vi.advanceTimersByTime(100);
  await expect.element(status).toHaveTextContent('3 found');
  await screen.rerender({ foundCount: 4 });
  // Runs whatever is still waiting, to show that a new count without typing announces nothing.
  vi.runAllTimers();
  await expect.element(status).toHaveTextContent('3 found');
  await field.fill('');
  await expect.poll(() => status.element().textContent).toBe('');
});
