/*
 * Drives `AutocompleteField` with keys and clicks in a browser and looks at the field, the list
 * and what its owner is told. `show` renders it focused, with three results and spies for the
 * owner, which a test can replace through `properties`. The searching is up to the owner: the
 * field calls `onInputChange`, shows a spinner until that promise settles, and takes what was
 * found from `resultItems`.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import AutocompleteField from './AutocompleteField.svelte';

const resultItems = ['nginx', 'nginx-unit', 'my-nginx'].map(value => ({ value, group: 'Local Images' }));

async function show(properties = {}) {
  // These spies come back to the test even when `properties` puts others in their place, so a
  // replaced one has to be watched by the test itself.
  const owner = { onInputChange: vi.fn(async () => {}), onChange: vi.fn(), onEnter: vi.fn() };
  const screen = await render(AutocompleteField, {
    resultItems,
    initialFocus: true,
    ...owner,
    ...properties,
  });
  return { ...owner, screen, field: screen.getByRole('textbox'), list: screen.getByRole('listbox') };
}

test('searches once after a pause in typing and then shows what was found', async () => {
  const { screen, field, list, onInputChange, onChange } = await show({ resultItems: [] });
  await expect.element(field).toHaveFocus();
  // Faked only once the field has the focus, and only these two, so that the pause in typing ends
  // when the test says so.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await userEvent.keyboard('ngi');
  expect(onInputChange).not.toHaveBeenCalled();
  vi.runOnlyPendingTimers();
  // Three keys leave one search, for the last text, while `onChange` hears of each key.
  expect(onInputChange.mock.calls).toEqual([['ngi']]);
  expect(onChange.mock.calls).toEqual([['n'], ['ng'], ['ngi']]);
  await expect.element(list).not.toBeInTheDocument();
  await screen.rerender({ resultItems });
  await expect.element(screen.getByText('Local Images')).toBeVisible();
});

test('arrow keys walk the list, and upwards out of it the typed text comes back', async () => {
  const { field, list, onEnter, onChange } = await show({ delay: 0 });
  await userEvent.keyboard('ng');
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(field).toHaveValue('nginx-unit');
  // The first step goes back to `nginx`, the second leaves the list at its top.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  await expect.element(field).toHaveValue('ng');
  await expect.element(list).not.toBeInTheDocument();

  await userEvent.keyboard('{ArrowDown}');
  await expect.element(list).toBeVisible();
  // PageDown goes to the last item, and this Enter only chooses it; `onEnter` is for the next one,
  // when the list is closed.
  await userEvent.keyboard('{PageDown}{Enter}');
  await expect.element(field).toHaveValue('my-nginx');
  await expect.element(list).not.toBeInTheDocument();
  expect(onChange).toHaveBeenLastCalledWith('my-nginx');
  expect(onEnter).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onEnter).toHaveBeenCalledOnce();
});

test.each(['Enter', 'Escape'])('%s goes to the input method while that composes a word', async key => {
  const gone = vi.fn();
  const { screen, field, onEnter, onChange } = await show({ resultItems: [] });
  // The container is around the field, so it hears only the keys that the field lets through.
  screen.container.addEventListener('keydown', gone);
  // Dispatched by hand, as the event itself has to say whether a word is being composed.
  const press = (isComposing: boolean) =>
    field.element().dispatchEvent(new KeyboardEvent('keydown', { key, isComposing, bubbles: true }));
  press(true);
  expect([gone, onEnter, onChange].flatMap(({ mock }) => mock.calls)).toEqual([]);
  press(false);
  expect(gone).toHaveBeenCalledOnce();
});

test('Escape closes the list only, and a click chooses', async () => {
  const escaped = vi.fn();
  const { screen, field, list } = await show();
  screen.container.addEventListener('keydown', escaped);
  await expect.element(list).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(list).not.toBeInTheDocument();
  expect(escaped).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(escaped).toHaveBeenCalledOnce();

  await userEvent.keyboard('{ArrowDown}');
  await screen.getByRole('option', { name: 'my-nginx' }).click();
  await expect.element(field).toHaveValue('my-nginx');
  await expect.element(field).toHaveFocus();
  await expect.element(list).not.toBeInTheDocument();
});

test('a failed search ends the spinner and leaves the list as it was', async () => {
  const search = Promise.withResolvers<void>();
  const { screen, list } = await show({ delay: 0, onInputChange: () => search.promise });
  // Escape first closes the list, which is open from the start; otherwise it couldn't be seen
  // whether the failed search opens it.
  await userEvent.keyboard('{Escape}n');
  await expect.element(screen.getByRole('status')).toBeVisible();
  search.reject(new Error('No registry'));
  await expect.element(screen.getByRole('status')).not.toBeInTheDocument();
  await expect.element(list).not.toBeInTheDocument();
});

test('what a slow search finds does not open the list over what was chosen; a click does', async () => {
  const search = Promise.withResolvers<void>();
  const { screen, field, list } = await show({ delay: 0, onInputChange: () => search.promise });
  await userEvent.keyboard('n');
  await expect.element(screen.getByRole('status')).toBeVisible();
  // Chosen while the search is still under way; its end must not bring the list back.
  await screen.getByRole('option', { name: 'my-nginx' }).click();
  search.resolve();
  await expect.element(screen.getByRole('status')).not.toBeInTheDocument();
  await expect.element(list).not.toBeInTheDocument();
  await field.click();
  await expect.element(list).toBeVisible();
});
