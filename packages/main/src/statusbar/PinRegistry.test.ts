/*
 * Runs the pin registry with a real configuration registry in a temporary folder, a sender that
 * records what is sent, and a fixed list of providers. createPinRegistry makes and initializes a
 * registry; calling it twice in one test uses the same folder and so stands for the next start.
 */
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { beforeEach, expect, test, vi } from 'vitest';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { product } from '../product/product.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { PinRegistry } from './PinRegistry.ts';

/**
 * Only the number of connections counts, so an empty object is enough.
 */
const connection = {};
const noConnections = { containerConnections: [], kubernetesConnections: [], vmConnections: [] };
/**
 * One provider has a container connection, one a Kubernetes connection and one has none, so the
 * last must not be offered.
 */
const infos = [
  { ...noConnections, id: 'velkor', name: 'Velkor', containerConnections: [connection] },
  { ...noConnections, id: 'kind', name: 'Kind', kubernetesConnections: [connection] },
  { ...noConnections, id: 'empty', name: 'Empty' },
];

let folder: string;
let apiSender: RecordingApiSender;
const track = vi.fn();
/**
 * Shared by all tests. Registries of earlier tests may still listen, but each sends to the
 * apiSender it was created with, so the counts below stay exact.
 */
const didChange = new EventEmitter();

async function createPinRegistry() {
  apiSender = new RecordingApiSender();
  const configurationRegistry = await createTestConfigurationRegistry({ folder, apiSender });
  const registry = new PinRegistry(
    new CommandRegistry(apiSender, { track: () => {} }, product),
    apiSender,
    configurationRegistry,
    { getProviderInfos: () => infos, onDidChange: didChange.event },
    { track },
  );
  registry.init();
  return { registry, configurationRegistry };
}

beforeEach(async () => {
  track.mockReset();
  folder = await createTemporaryFolder();
});

test('offers the providers with connections, of which only the own engine is pinned at first', async () => {
  const { registry } = await createPinRegistry();
  expect(registry.getOptions()).toEqual([
    { value: 'velkor', label: 'Velkor', pinned: true },
    { value: 'kind', label: 'Kind', pinned: false },
  ]);
});

test('pins last for the next start', async () => {
  const { registry, configurationRegistry } = await createPinRegistry();
  registry.pin('kind');
  registry.unpin('velkor');
  const pins = [
    { value: 'velkor', pinned: false },
    { value: 'kind', pinned: true },
  ];
  // init, pin and unpin each send the options; the last message has to contain both changes.
  expect(apiSender.dataOf('statusbar:pin:update').at(-1)).toMatchObject(pins);
  expect(track).toHaveBeenLastCalledWith('pin-registry:unpin', { optionId: 'velkor' });

  // pin and unpin don't wait for the saving, so the configuration is disposed of before a new one
  // reads the folder.
  await configurationRegistry.asyncDispose();
  // The stored choice wins over the default, which would pin 'velkor' again.
  expect((await createPinRegistry()).registry.getOptions()).toMatchObject(pins);
});

test('sends the options again when a connection comes, until it is disposed', async () => {
  const { registry } = await createPinRegistry();
  const count = (): number => apiSender.dataOf('statusbar:pin:update').length;
  // The one message comes from init, which found the default pins.
  expect(count()).toBe(1);
  didChange.fire();
  expect(count()).toBe(2);
  registry.dispose();
  didChange.fire();
  expect(count()).toBe(2);
});
