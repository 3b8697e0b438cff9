/*
 * Checks which entries MenuRegistry returns for a menu, working with a real CommandRegistry
 * because titles, icons and availability come from there. The tests cover filling in an entry from
 * its command, and what is left when several registrations share a command and one is disposed.
 */
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test } from 'vitest';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { product } from '../product/product.ts';
import { MenuRegistry } from './MenuRegistry.ts';

let commandRegistry: CommandRegistry;
let registry: MenuRegistry;

beforeEach(() => {
  commandRegistry = new CommandRegistry(new RecordingApiSender(), { track: () => {} }, product);
  registry = new MenuRegistry(commandRegistry);
});

test('offers an entry while its command can be executed, with the command’s own icon', () => {
  // This only describes the commands. They cannot be executed until registerCommand adds a
  // handler, so the menu is still empty below.
  commandRegistry.registerCommandsFromExtension('acme.kind', [
    { command: 'kind.push', icon: 'fas fa-cubes' },
    { command: 'kind.scan', title: 'Scan' },
  ]);
  const registration = registry.registerMenus({
    'dashboard/image': [
      { command: 'kind.push', title: 'Push to Kind', icon: 'fas fa-circle-arrow-up', when: 'kindReady' },
      { command: 'kind.scan', title: '', icon: 'fas fa-eye' },
    ],
  });
  expect(registry.getContributedMenus('dashboard/image')).toEqual([]);

  const push = commandRegistry.registerCommand('kind.push', () => {});
  commandRegistry.registerCommand('kind.scan', () => {});
  // The command's icon wins over the entry's, but the entry's title wins over the command's. The
  // empty title falls back to Scan, and kind.scan has no icon of its own, so the entry's stays.
  expect(registry.getContributedMenus('dashboard/image')).toEqual([
    { command: 'kind.push', title: 'Push to Kind', icon: 'fas fa-cubes', when: 'kindReady' },
    { command: 'kind.scan', title: 'Scan', icon: 'fas fa-eye' },
  ]);
  // Without its handler, kind.push drops out of the menu though its entry is still registered.
  push.dispose();
  expect(registry.getContributedMenus('dashboard/image')).toHaveLength(1);
  registration.dispose();
  expect(registry.getContributedMenus('dashboard/image')).toEqual([]);
});

test('a menu has one entry for each command: the last registered, which any of its registrations removes', () => {
  commandRegistry.registerCommand('scan', () => {});
  const first = registry.registerMenus({ 'dashboard/image': [{ command: 'scan', title: 'Scan' }] });
  registry.registerMenus({ 'dashboard/image': [{ command: 'scan', title: 'Deep Scan' }] });
  registry.registerMenus({ 'dashboard/pod': [{ command: 'scan', title: 'Scan Pod' }] });
  expect(registry.getContributedMenus('dashboard/image')).toEqual([{ command: 'scan', title: 'Deep Scan' }]);

  // The list for scan is Scan, Deep Scan. Removing the first cuts from index 0, which takes both;
  // the pod menu has its own list.
  first.dispose();
  expect(registry.getContributedMenus('dashboard/image')).toEqual([]);
  expect(registry.getContributedMenus('dashboard/pod')).toHaveLength(1);
});

test('an extension that fails gives the entry back that it had replaced', () => {
  commandRegistry.registerCommand('scan', () => {});
  const entry = { command: 'scan', title: 'Scan' };
  registry.registerMenus({ 'dashboard/image': [entry] });
  // The spread makes a new object, and entries are found by identity. Disposing cuts from index 1,
  // so the first entry is the latest again.
  registry.registerMenus({ 'dashboard/image': [{ ...entry, title: 'Copied' }] }).dispose();
  expect(registry.getContributedMenus('dashboard/image')).toEqual([entry]);
});
