/*
 * Covers the two screens shown in place of an empty list: the plain one with its copy button, and
 * the one for a search without results. Each is rendered in the browser, then clicked or given new
 * props, and judged by its heading, its size or what its owner was told. The owner can listen
 * through a callback prop or a component event, and the tests pin down how these two relate.
 */
import '../theme.css';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import EmptyScreen from './EmptyScreen.svelte';
import FilteredEmptyScreen from './FilteredEmptyScreen.svelte';

const clear = { name: 'Clear filter' };

test('the copy button hands over the command', async () => {
  const onclick = vi.fn();
  const click = vi.fn();
  const props = { title: 'No pods', commandline: 'velkor run -it "redis"' };
  const screen = await render(EmptyScreen, { props: { ...props, onclick }, events: { click } });
  await screen.getByRole('button', { name: 'Copy To Clipboard' }).click();
  // Comparing the whole call list proves one call with the bare command as its only argument.
  // While the callback is there the click event stays silent; once it is undefined, the event
  // carries the command in its detail.
  expect(onclick.mock.calls).toEqual([[props.commandline]]);
  expect(click).not.toHaveBeenCalled();
  await screen.rerender({ onclick: undefined });
  await screen.getByRole('button', { name: 'Copy To Clipboard' }).click();
  expect(click.mock.calls.map(([event]) => event.detail)).toEqual([props.commandline]);
});

test('a hidden screen takes no room, whatever its class', async () => {
  // The class sets a display value, which would normally win over the browser's own style for the
  // hidden attribute.
  const screen = await render(EmptyScreen, { hidden: true, class: 'block' });
  expect(screen.container.getBoundingClientRect().height).toBe(0);
  await screen.rerender({ hidden: false });
  await expect.element(screen.getByRole('heading', { name: 'No title' })).toBeVisible();
});

test('a long name stays on the page', async () => {
  // A run of 300 letters offers no place to break, so it would widen the page unless the screen
  // breaks inside words.
  const screen = await render(EmptyScreen, { message: `Log output of ${'x'.repeat(300)}` });
  const { clientWidth, scrollWidth } = screen.container;
  expect(scrollWidth).toBe(clientWidth);
});

// The first two terms have 20 and 21 characters: the longer one is no longer quoted, and the title
// speaks of a filter instead. An empty term is still quoted.
test.each([
  ['selected environment', "No pods matching 'selected environment' found"],
  ['selected environments', 'No pods matching filter found'],
  ['', "No pods matching '' found"],
])('a search for %j', async (searchTerm, title) => {
  const screen = await render(FilteredEmptyScreen, { kind: 'pods', searchTerm });
  await expect.element(screen.getByRole('heading', { level: 1 })).toHaveTextContent(title);
});

test('clearing the filter empties the search before the owner is told', async () => {
  // The getter and setter below stand for a two-way binding, so the component writes into this
  // variable. The callback reads it when called: it would record 'web' if it ran before the search
  // was emptied.
  let searchTerm = $state('web');
  const told: string[] = [];
  const screen = await render(FilteredEmptyScreen, {
    kind: 'pods',
    get searchTerm() {
      return searchTerm;
    },
    set searchTerm(term) {
      searchTerm = term;
    },
    onResetFilter: () => told.push(searchTerm),
  });
  await screen.getByRole('button', clear).click();
  expect(told).toEqual(['']);
});

test.each([
  [true, "No pods matching 'is:running web' found"],
  [false, "No pods matching '' found"],
])('when the owner cancels the reset (%j) the screen says %j', async (cancels, title) => {
  // The event goes out before the term is cleared, so it still carries the old one, and
  // preventDefault keeps that term in place.
  const resetFilter = (event: CustomEvent<string>): void => {
    expect(event.detail).toBe('is:running web');
    if (cancels) event.preventDefault();
  };
  const props = { kind: 'pods', searchTerm: 'is:running web' };
  const screen = await render(FilteredEmptyScreen, { props, events: { resetFilter } });
  await screen.getByRole('button', clear).click();
  await expect.element(screen.getByRole('heading', { level: 1 })).toHaveTextContent(title);
});
