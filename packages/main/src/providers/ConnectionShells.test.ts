/*
 * Checks, through a test provider with one VM connection, that a shell outlives the viewer that
 * hides it, ends once a status check finds the machine stopped, and can be opened anew after a
 * restart. The mocked `open` and `close` count how many real shells were made and ended.
 */
import type {
  ProviderConnectionShellAccessData,
  ProviderConnectionShellAccessError,
} from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ProviderConnectionStatus } from '@velkor-desktop/core-api/provider-connection-info';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, test, vi } from 'vitest';
import { createTestProvider } from '../testing/createTestProvider.ts';

test('a shell goes on for who comes back, and ends with its machine', async () => {
  const { registry, provider } = await createTestProvider();
  let status: ProviderConnectionStatus = 'started';
  const data = new EventEmitter<ProviderConnectionShellAccessData>();
  const close = vi.fn();
  const open = vi.fn(() => ({
    onData: data.event,
    onError: new EventEmitter<ProviderConnectionShellAccessError>().event,
    // This machine takes its shells along without a word.
    onEnd: new EventEmitter<void>().event,
    write: vi.fn(),
    resize: vi.fn(),
    close,
  }));
  const registration = provider.registerVmProviderConnection({
    name: 'box',
    status: () => status,
    shellAccess: { open },
  });
  // Looks the info up afresh on each visit, since the shells judge by the status in the info they
  // are given; an older one would still say 'started' after the stop.
  const visit = async () => {
    const [info] = registry.getProviderInfo('0')?.vmConnections ?? [];
    if (!info) throw new Error('There is no machine');
    const viewer = {
      text: '',
      onData: (text: string) => (viewer.text += text),
      onError: vi.fn(),
      onEnd: vi.fn(),
    };
    const view = await registry.connectionShells.open('0', info, viewer);
    view.resize(80, 24);
    return { viewer, view };
  };

  const first = await visit();
  data.fire({ data: 'one' });
  await eventually(() => expect(first.viewer.text).toContain('one'));
  first.view.hide();
  const second = await visit();
  // This viewer came after 'one' had been fired, so the text can only come from what was kept.
  expect(second.viewer.text).toContain('one');
  expect(open).toHaveBeenCalledOnce();

  status = 'stopped';
  // The shell's own `onEnd` stays silent in this test, so the end has to come from the status
  // check.
  registry.connections.checkStatuses(provider);
  expect(second.viewer.onEnd).toHaveBeenCalledOnce();
  expect(close).toHaveBeenCalledOnce();
  await expect(visit()).rejects.toThrow("box has no shell while it isn't started.");

  status = 'started';
  await visit();
  expect(open).toHaveBeenCalledTimes(2);
  // The status is still 'started' here: taking the connection back is enough to close the second
  // shell.
  registration.dispose();
  expect(close).toHaveBeenCalledTimes(2);
});
