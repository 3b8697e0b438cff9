/*
 * Checks the buttons that extensions contribute for a record: which are shown, when they are
 * disabled, and what is sent when one is clicked. Clauses draw on two sources, the record in
 * `args` under its prefix and the application's context values. The fake page stands in for the
 * other side: it answers commands and sends changes of context values.
 */
import '../testing/fakePage.ts';
import { ContextValues } from '@velkor-desktop/core-api/context-values';
import { ContainerIcon } from '@velkor-desktop/ui';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import ContributedMenuActions from './ContributedMenuActions.svelte';

const push = { command: 'image.push', title: 'Push' };

// The record's engineType can be read only under the prefix, so without one that entry goes. A
// clause that mixes a record's key with an application's key fails even though both halves hold,
// and one that can't be parsed hides its entry instead of breaking the rest.
test.each([
  ['containerItem', ['always', 'record', 'application']],
  [undefined, ['always', 'application']],
])('with the prefix %s shows the entries %o', async (contextPrefix, titles) => {
  const screen = await render(ContributedMenuActions, {
    contributions: [
      { ...push, title: 'always' },
      { ...push, title: 'record', when: 'containerItem:engineType == docker' },
      { ...push, title: 'application', when: 'tool.isInstalled' },
      { ...push, title: 'neither', when: 'containerItem:engineType == docker && tool.isInstalled' },
      { ...push, title: 'unreadable', when: '&& tool.isInstalled' },
    ],
    args: [{ engineType: 'docker' }],
    contextPrefix,
    contextUI: new ContextValues({ 'tool.isInstalled': true }),
    onError: () => {},
  });
  const buttons = screen.getByRole('button').elements();
  expect(buttons.map(button => button.getAttribute('aria-label'))).toEqual(titles);
});

test('an open menu keeps an entry that is no longer for the record', async () => {
  const screen = await render(ContributedMenuActions, {
    contributions: [
      { ...push, when: 'item:state == running' },
      { ...push, title: 'Restart' },
    ],
    args: [{ state: 'running' }],
    contextPrefix: 'item',
    dropdownMenu: true,
    onError: () => {},
  });
  const entry = screen.getByRole('button').first();
  await expect.element(entry).toHaveAttribute('aria-disabled', 'false');
  // Only the record changes; the other props stay as they were. With `dropdownMenu` the entry that
  // no longer matches is disabled in place, not removed.
  await screen.rerender({ args: [{ state: 'exited' }] });
  await expect.element(entry).toHaveAttribute('aria-disabled', 'true');
  await expect.element(entry).toHaveAccessibleName('Push');
});

test('runs the command with a copy of the record that can be sent, and tells of a failure', async () => {
  page.answer({ executeCommand: () => Promise.reject(new Error('boom')) });
  const onError = vi.fn();
  // Neither part of this could be sent as it is: `$state` wraps the record in a proxy, and the
  // icon is a component, thus a function.
  const record = $state({ id: '1', icon: ContainerIcon, labels: { a: 'b' } });
  const screen = await render(ContributedMenuActions, { contributions: [push], args: [record], onError });
  await screen.getByRole('button', { name: 'Push' }).click();
  expect(onError).toHaveBeenCalledExactlyOnceWith('Error while executing Push: boom');
  const sent = vi.mocked(window.executeCommand).mock.lastCall;
  // structuredClone() throws on proxies and functions, so this line also proves that the arguments
  // can be sent. The icon is dropped, while the nested labels are kept.
  expect(structuredClone(sent)).toEqual(['image.push', { id: '1', labels: { a: 'b' } }]);
});

// No `contextUI` is passed here, so the value reaches the clause through the page's messages.
// While `pushing` is unset, `id1 in pushing` doesn't hold and the button is enabled; with
// `['id1']` it holds and disables the button, until the key is removed.
test('an entry is disabled as long as its clause holds for the application', async () => {
  page.answer({ executeCommand: async () => {} });
  const screen = await render(ContributedMenuActions, {
    // biome-ignore lint/suspicious/noTemplateCurlyInString: so extensions name their icons
    contributions: [{ ...push, disabled: 'id1 in pushing', icon: '${kind-icon}' }],
    args: [{}],
    onError: () => {},
  });
  const button = screen.getByRole('button', { name: 'Push' });
  await expect.element(button).toBeEnabled();
  // The name inside `${...}` ends up as the tail of a CSS class.
  expect(button.element().querySelector('.velkor-desktop-icon-kind-icon')).not.toBeNull();
  page.send('context-value-updated', { key: 'pushing', value: ['id1'] });
  await expect.element(button).toBeDisabled();
  page.send('context-key-removed', { key: 'pushing' });
  await expect.element(button).toBeEnabled();
});
