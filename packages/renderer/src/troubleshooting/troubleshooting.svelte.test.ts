/*
 * Renders the troubleshooting views with faked answers from `window`, clicks their buttons as a
 * user would, and checks the texts that show or reach the clipboard. The answers of each test
 * decide the outcome: actions that log errors, an engine that can't be reached, a question that is
 * declined. The last cases need no view and call `describeStoreUpdate` with a fixed time.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import { toLocalIsoDate } from '../text/toLocalIsoDate.ts';
import ConsoleLogsView from './ConsoleLogsView.svelte';
import ContainerConnectionsPanel from './ContainerConnectionsPanel.svelte';
import { describeStoreUpdate } from './describeStoreUpdate.ts';
import PurgeDataView from './PurgeDataView.svelte';

test('counts the clean-up actions that failed, though the whole did not', async () => {
  page.answer({
    // The answer is the label of the button chosen in the message box, so this one agrees to the
    // clean-up.
    showMessageBox: async () => ({ response: 'Clear / Purge Data' }),
    // Resolves in spite of the two errors, so the failures can be counted only from what is
    // logged, not from a rejection.
    cleanupProviders: async (_ids, key, log) => {
      log(key, 'log', ['executing']);
      log(key, 'error', ['disk is busy']);
      log(key, 'error', ['keys are locked']);
    },
  });
  // Only the first provider supports a clean-up, so its id alone is expected in the call below.
  const providers = [
    providerInfo({ internalId: '1', cleanupSupport: true }),
    providerInfo({ internalId: '2' }),
  ];
  const screen = await render(PurgeDataView, { providers });
  await screen.getByRole('button', { name: 'Clear / Purge Data' }).click();
  await expect.element(screen.getByRole('alert').last()).toHaveTextContent('2 failures');
  await expect.element(screen.getByText('disk is busy')).toBeVisible();
  expect(window.cleanupProviders).toHaveBeenCalledExactlyOnceWith(
    ['1'],
    expect.anything(),
    expect.anything(),
  );

  page.answer({ showMessageBox: async () => ({ response: 'Cancel' }) });
  await screen.getByRole('button', { name: 'Clear / Purge Data' }).click();
  // The call from the first round is still counted, so once in all means that "Cancel" has started
  // nothing.
  expect(window.cleanupProviders).toHaveBeenCalledOnce();
});

test('says when nothing could be deleted', async () => {
  page.answer({
    showMessageBox: async () => ({ response: 'Clear / Purge Data' }),
    // Ends well without logging a single action, which the view has to tell apart from a clean-up
    // that did something.
    cleanupProviders: async () => {},
  });
  const screen = await render(PurgeDataView, { providers: [providerInfo({ internalId: '1' })] });
  await screen.getByRole('button', { name: 'Clear / Purge Data' }).click();
  await expect.element(screen.getByText(/^Nothing was deleted/)).toBeVisible();
});

test('checks the engines that run', async () => {
  page.answer({
    // Fails while the list of containers below is answered, so each button has to show the result
    // of its own call.
    pingContainerEngine: async () => {
      throw new Error('socket gone');
    },
    listContainersFromEngine: async () => [],
  });
  const containerConnections = [
    containerConnectionInfo({ name: 'one' }),
    containerConnectionInfo({ name: 'two', status: 'stopped' }),
  ];
  const screen = await render(ContainerConnectionsPanel, {
    providers: [providerInfo({ containerConnections })],
  });
  await expect.element(screen.getByText('Container connections: 2 (1 running)')).toBeVisible();
  await screen.getByRole('button', { name: 'Ping' }).click();
  // The time differs from run to run, so any digits and dots will do.
  await expect.element(screen.getByText(/^Failed \([\d.]+ms\)$/)).toBeVisible();
  await expect.element(screen.getByText('socket gone')).toBeVisible();
  await screen.getByRole('button', { name: 'Check containers' }).click();
  await expect.element(screen.getByText(/^Responded: 0 containers \(/)).toBeVisible();
  // The results and buttons belong to connections, and must go when the last provider does.
  await screen.rerender({ providers: [] });
  await expect.element(screen.getByRole('button')).not.toBeInTheDocument();
});

test('copies the log as it is shown', async () => {
  const date = new Date('2025-01-31T12:00:00Z');
  page.answer({
    getDevtoolsConsoleLogs: async () => [
      { logType: 'log', date, message: 'one' },
      { logType: 'error', date, message: 'two' },
    ],
    // Nothing is stored, so the view starts with its default, which the first copy shows to be
    // without times.
    getConfigurationValue: async () => undefined,
    updateConfigurationValue: async () => {},
    clipboardWriteText: async () => {},
  });
  const screen = await render(ConsoleLogsView);
  // The logs come asynchronously; a copy made before the last of them shows could be incomplete.
  await expect.element(screen.getByText('error : two')).toBeVisible();
  const copy = screen.getByRole('button', { name: 'Copy To Clipboard' });
  await copy.click();
  expect(window.clipboardWriteText).toHaveBeenLastCalledWith('log : one\nerror : two');
  await screen.getByRole('button', { name: 'Toggle Timestamps' }).click();
  await copy.click();
  // The expected text is computed, not written out, as it depends on the time zone in which the
  // test runs.
  const time = toLocalIsoDate(date);
  // Makes sure that the text with its distance from UTC still names the same moment, to the
  // second.
  expect(new Date(time)).toEqual(date);
  expect(window.clipboardWriteText).toHaveBeenLastCalledWith(`${time} log : one\n${time} error : two`);
});

// The second case has no length and only an undefined argument, so neither a count nor brackets
// may show.
test.each([
  [
    { length: 3, humanDuration: '5 ms' },
    'Grab 3 items from \'e\' event (a, {"b":1}) 2 minutes ago. Took 5 ms.',
  ],
  [{ skipped: true, args: [undefined] }, "Skipped event 'e' event 2 minutes ago. (ignoring)"],
])('tells of an update of a store', (fields, text) => {
  // The fields of a case come last and replace these, as `[undefined]` does with the two
  // arguments.
  const update = { name: 'e', args: ['a', { b: 1 }], date: 0, skipped: false, ...fields };
  // From 0 to 125,000 milliseconds are 2 minutes and 5 seconds, which the largest unit alone
  // rounds to "2 minutes".
  expect(describeStoreUpdate(update, 125_000)).toBe(text);
});
