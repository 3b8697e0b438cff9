/*
 * Tests the tray from the registry of its menu down to the calls that reach a recording shell.
 * `openTray` wires a real icon, menu and registry to test providers, and its helpers read the
 * latest menu and tooltip from the recorded calls. A test changes providers or items, waits for
 * the menu to follow, and then clicks entries as a user would. The waiting is needed because the
 * registry puts its redraw off with `setImmediate`.
 */
import type { ProviderConnectionStatus } from '@velkor-desktop/api';
import { MenuTree } from '@velkor-desktop/shell/menu/MenuTree';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { createTestProviderRegistry } from '../testing/createTestProviderRegistry.ts';
import { AnimatedTray } from './AnimatedTray.ts';
import { TrayMenu } from './TrayMenu.ts';
import { TrayMenuRegistry } from './TrayMenuRegistry.ts';

async function openTray() {
  const { registry: providers, telemetry } = await createTestProviderRegistry();
  const shell = new RecordingShell();
  const animatedTray = AnimatedTray.create(shell, createTestHost());
  onTestFinished(() => animatedTray?.dispose());
  const executeCommand = vi.fn(async () => {});
  const registry = new TrayMenuRegistry(
    new TrayMenu(shell.menus, animatedTray, () => {}),
    { executeCommand },
    providers,
    telemetry,
    shell,
  );
  // The first argument of the latest such call, or undefined when there was none.
  const last = (call: string): unknown => shell.callsOf(call).at(-1)?.[0];
  const items = () => {
    const menu = last('tray.setContextMenu');
    return menu instanceof MenuTree ? menu.items : [];
  };
  /** What stands above Dashboard. */
  const engines = () =>
    items().slice(
      0,
      items().findIndex(({ type, label }) => type === 'separator' || label === 'Dashboard'),
    );
  // Takes labels as the menu holds them, so an ampersand has to be doubled: `R&&D` for the
  // connection `R&D`. A second label is looked up in the submenu of the first.
  const find = (...path: string[]) => {
    const [first, second] = path;
    const item = items().find(({ label }) => label === first);
    return second ? item?.submenu?.items.find(({ label }) => label === second) : item;
  };
  return {
    shell,
    providers,
    registry,
    executeCommand,
    items,
    engines,
    find,
    toolTip: () => last('tray.setToolTip'),
  };
}

test('an engine is started and stopped from the tray, which tells how it is', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { shell, providers, engines, find, toolTip } = await openTray();
  const provider = providers.createProvider('acme.x', 'X', { id: 'x', name: 'X', status: 'ready' });
  // The connection reports this variable, so a start that works shows up as `started`, while the
  // failing stop leaves it as it is.
  let status: ProviderConnectionStatus = 'stopped';
  const start = async () => {
    status = 'started';
  };
  const stop = async () => {
    throw new Error('The engine is busy');
  };
  const connection = provider.registerContainerProviderConnection({
    name: 'R&D',
    type: 'docker',
    endpoint: { socketPath: '/run/machine.sock' },
    status: () => status,
    lifecycle: { start, stop },
  });
  // The provider itself is not listed, having neither a lifecycle nor items of its own; its
  // connection stands alone.
  await vi.waitFor(() => expect(engines().map(({ label }) => label)).toEqual(['R&&D']));
  expect(toolTip()).toBe('Test is initialized');
  expect(find('R&&D', 'Stop')?.enabled).toBe(false);

  find('R&&D', 'Start')?.click();
  await vi.waitFor(() => expect(toolTip()).toBe('Test is ready'));
  // A failure to stop a connection is shown to the user in a box, with the plain name in its title
  // and not the escaped one.
  find('R&&D', 'Stop')?.click();
  await vi.waitFor(() =>
    expect(shell.callsOf('dialogs.showErrorBox')).toEqual([
      ['Error while stopping R&D', 'The engine is busy'],
    ]),
  );

  connection.dispose();
  // With the connection gone nothing is left to count, so the tooltip falls back from ready to
  // initialized.
  await vi.waitFor(() => expect(engines()).toEqual([]));
  expect(toolTip()).toBe('Test is initialized');
});

test('a provider that starts as a whole stands for its connections, and leaves when it is deleted', async () => {
  const { providers, registry, executeCommand, engines, find, toolTip } = await openTray();
  const create = () => {
    const provider = providers.createProvider('acme.x', 'X', { id: 'x', name: 'X', status: 'stopped' });
    // This lifecycle makes the provider an entry of its own and keeps its connection `machine` out
    // of the menu.
    provider.registerLifecycle({ start: async () => {}, stop: async () => {}, status: () => 'started' });
    provider.registerContainerProviderConnection({
      name: 'machine',
      type: 'docker',
      endpoint: { socketPath: '/run/machine.sock' },
      status: () => 'started',
    });
    return provider;
  };
  const provider = create();
  const item = registry.registerProviderMenuItem('x', { id: 'x.open', label: 'Open' });
  await vi.waitFor(() => expect(find('X', 'Open')).toBeDefined());
  expect(engines().map(({ label }) => label)).toEqual(['X']);
  // One engine that is starting is enough for the tooltip to speak of an update.
  provider.updateStatus('starting');
  await vi.waitFor(() => expect(toolTip()).toBe('Test: resources are being updated'));
  find('X', 'Open')?.click();
  expect(executeCommand).toHaveBeenCalledWith('x.open', 'Open');

  item.dispose();
  provider.dispose();
  await vi.waitFor(() => expect(engines()).toEqual([]));
  expect(toolTip()).toBe('Test is initialized');
  // A provider of the same id can be listed again after the first one was deleted.
  create();
  await vi.waitFor(() => expect(engines()).toHaveLength(1));
  expect(() => registry.registerProviderMenuItem('y', { id: 'y.open' })).toThrow(
    'no provider matching provider id y',
  );
});

test('an item of an extension runs its command with the chosen label, until it is taken back', async () => {
  const { registry, executeCommand, items, find } = await openTray();
  const contexts = ['kind', 'R&D'].map(label => ({ id: 'context.switch', label }));
  // Both share an id, so the second takes the place of the first. Disposing of the older one
  // afterwards must not remove the newer.
  const old = registry.registerMenuItem({ id: 'contexts', label: 'Old' });
  const current = registry.registerMenuItem({ id: 'contexts', label: 'Contexts', submenu: contexts });
  old.dispose();
  await vi.waitFor(() => expect(find('Contexts', 'R&&D')).toBeDefined());
  // The empty labels are separators. The template starts with one when there are no engines, yet
  // the expected list begins with Dashboard, which is why `engines` also looks for that label.
  expect(items().map(({ label }) => label)).toEqual(['Dashboard', '', 'Contexts', '', 'Quit']);
  find('Contexts', 'R&&D')?.click();
  // The command gets the label as the extension gave it, with a single ampersand.
  expect(executeCommand).toHaveBeenCalledExactlyOnceWith('context.switch', 'R&D');
  current.dispose();
  await vi.waitFor(() => expect(find('Contexts')).toBeUndefined());
});
