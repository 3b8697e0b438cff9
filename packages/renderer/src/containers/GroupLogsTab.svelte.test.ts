/*
 * Checks when the logs tab of a group opens its log streams, by recording the container ids passed
 * to logsContainer while the tab is rendered again with new lists.
 */
import '../testing/fakePage.ts';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import GroupLogsTab from './GroupLogsTab.svelte';

test('the logs of a group begin anew with other containers, and go on with the same', async () => {
  page.answer({
    getConfigurationValue: async () => undefined,
    getCancellableTokenSource: async () => 1,
    cancelToken: async () => {},
    logsContainer: async () => {},
  });
  const list = (id: string) => [{ id, name: 'web' }];
  const screen = await render(GroupLogsTab, {
    props: { id: 'shop', engineId: 'docker', containers: list('1'), message: '' },
  });
  const opened = () => vi.mocked(window.logsContainer).mock.calls.map(([{ containerId }]) => containerId);
  await expect.poll(opened).toEqual(['1']);
  // A new array with the same id inside. Had it opened the logs again, the final list would hold a
  // second "1".
  await screen.rerender({ containers: list('1') });
  // Another one can have taken its name.
  await screen.rerender({ containers: list('2') });
  // The name is "web" both times, so only the id can have told the tab that the container is
  // another.
  await expect.poll(opened).toEqual(['1', '2']);
});
