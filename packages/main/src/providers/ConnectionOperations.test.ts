/*
 * Runs the operations against a real registry with a test provider, whose own id is `x` and whose
 * internal id is `0`. Most tests register one container connection through `createConnection`,
 * call an operation with its current description, and compare the recorded status updates or the
 * error in a fresh description. The rest covers lookup, creation, auditing, terminals and what
 * happens when the provider goes away in the middle of an operation.
 */
import type {
  ContainerProviderConnection,
  ProviderConnectionLifecycle,
  ProviderConnectionShellAccessData,
  ProviderConnectionShellAccessError,
} from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { expect, test, vi } from 'vitest';
import { createTestProvider } from '../testing/createTestProvider.ts';
import { BufferedLogger } from './BufferedLogger.ts';

const logger = new BufferedLogger();

/**
 * `connection` is spread last, so it can override each default, the lifecycle included.
 */
async function createConnection(
  lifecycle?: ProviderConnectionLifecycle,
  connection: Partial<ContainerProviderConnection> = {},
) {
  const parts = await createTestProvider();
  const { registry, provider } = parts;
  provider.registerContainerProviderConnection({
    name: 'engine',
    type: 'docker',
    endpoint: { socketPath: '/engine.sock' },
    status: () => 'started',
    lifecycle,
    ...connection,
  });
  const updates: unknown[][] = [];
  // The announcer fires this event and the one for everybody else with the same update, so
  // recording one of them is enough.
  registry.onBeforeDidUpdateContainerConnection(({ status, error }) => updates.push([status, error]));
  // Describes the connection anew at each call, so that an error set or cleared in the meantime
  // shows. It looks at the first container connection only.
  const getInfo = (): ProviderConnectionInfo => {
    const info = registry.getProviderInfo('0')?.containerConnections[0];
    if (!info) throw new Error('There is no connection');
    return info;
  };
  return { ...parts, updates, getInfo, operations: registry.connectionOperations };
}

test('a container connection is started only when its engine can be used', async () => {
  const start = vi.fn(async () => {});
  const { registry, engines, updates, getInfo, operations } = await createConnection({ start });
  await operations.startProviderConnection('0', getInfo(), logger);
  // The extension must get the very context that the registry finds for this connection, not an
  // equal one made for the call.
  const context = registry.getMatchingConnectionLifecycleContext('0', getInfo());
  expect(start).toHaveBeenCalledExactlyOnceWith(context, logger);
  // Another engine of the same provider must not end the wait.
  engines.attach('x.other');
  expect(updates).toEqual([['starting', undefined]]);
  engines.attach('x.engine');
  // The second time nobody is waiting any more, so no further `started` may follow.
  engines.attach('x.engine');
  expect(updates).toEqual([
    ['starting', undefined],
    ['started', undefined],
  ]);
  // The engine is still attached, so this start reports both statuses by itself, without waiting
  // for an event.
  await operations.startProviderConnection('0', getInfo(), logger);
  expect(updates.slice(2)).toEqual([
    ['starting', undefined],
    ['started', undefined],
  ]);
});

test('a connection that was stopped meanwhile is not called started', async () => {
  const lifecycle = { start: async () => {}, stop: async () => {} };
  const { engines, updates, getInfo, operations } = await createConnection(lifecycle);
  await operations.startProviderConnection('0', getInfo(), logger);
  await operations.stopProviderConnection('0', getInfo(), logger);
  // The stop has ended the wait, so this comes too late to have an effect.
  engines.attach('x.engine');
  expect(updates.map(([status]) => status)).toEqual(['starting', 'stopped']);
});

test('the failure of a start or stop stays with the connection until one succeeds', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const failure = new Error('no memory');
  // Only the first call is rejected; the next one falls back to the succeeding implementation.
  const start = vi.fn(async () => {}).mockRejectedValueOnce(failure);
  const stop = vi.fn(async () => {}).mockRejectedValueOnce(failure);
  const { updates, getInfo, operations } = await createConnection({ start, stop });

  await expect(operations.startProviderConnection('0', getInfo(), logger)).rejects.toBe(failure);
  // A failed start stays at `starting` and carries the message; it isn't reported as stopped.
  expect(updates).toEqual([['starting', 'no memory']]);
  expect(getInfo().error).toBe('no memory');
  await operations.startProviderConnection('0', getInfo(), logger);
  expect(getInfo().error).toBeUndefined();

  await expect(operations.stopProviderConnection('0', getInfo(), logger)).rejects.toBe(failure);
  // `stopped` goes out before the extension is asked to stop, so it carries no error even though
  // the stop then fails. The message is found in the description only.
  expect(updates.at(-1)).toEqual(['stopped', undefined]);
  expect(getInfo().error).toBe('no memory');
  await operations.stopProviderConnection('0', getInfo(), logger);
  expect(getInfo().error).toBeUndefined();
  // The failed start leaves no line in the console, only the failed stop does.
  expect(log).toHaveBeenCalledExactlyOnceWith("Can't stop connection x.engine", failure);
  log.mockRestore();
});

test('what a connection does not offer fails', async () => {
  // Without a lifecycle, each operation that needs one is refused before anything is announced.
  const { getInfo, operations } = await createConnection();
  await expect(operations.startProviderConnection('0', getInfo(), logger)).rejects.toThrow(
    'The container connection does not support start lifecycle',
  );
  await expect(operations.deleteProviderConnection('0', getInfo(), logger)).rejects.toThrow(
    'The container connection does not support delete lifecycle',
  );
});

/**
 * The fields that each description must have, whatever its type, so that the lookups below add
 * only what they are about.
 */
const state = {
  status: 'started',
  canStart: false,
  canStop: false,
  canEdit: false,
  canDelete: false,
} as const;

test('finds a connection by its type, name and address', async () => {
  const { registry, provider, getInfo } = await createConnection();
  const sameName: ContainerProviderConnection = {
    name: 'engine',
    type: 'docker',
    endpoint: { socketPath: '/other.sock' },
    status: () => 'started',
  };
  // Same name and type as the first connection, so only the socket path can tell the two apart.
  provider.registerContainerProviderConnection(sameName);
  // The cluster and the VM share the name `one`, so here the type has to decide.
  const cluster = { name: 'one', endpoint: { apiURL: 'https://one' }, status: () => 'started' as const };
  const vm = { name: 'one', status: () => 'started' as const };
  provider.registerKubernetesProviderConnection(cluster);
  provider.registerVmProviderConnection(vm);
  const contextOf = (connection: Parameters<typeof registry.getMatchingConnectionLifecycleContext>[1]) =>
    registry.getMatchingConnectionLifecycleContext('0', connection);

  // Looks up by the provider's own id `x` instead of the internal id `0`, and must arrive at the
  // same context object.
  const byName = registry.getMatchingProviderLifecycleContextByProviderId('x', {
    name: 'engine',
    type: 'docker',
    endpoint: { socketPath: '/engine.sock' },
    status: () => 'started',
  });
  expect(byName).toBe(contextOf(getInfo()));
  expect(contextOf(sameName)).toBe(registry.connections.getLifecycleContext(sameName));
  expect(contextOf(sameName)).not.toBe(byName);
  // Name and state would fit the cluster too; `connectionType` alone leads to the VM.
  const vmContext = contextOf({ ...state, connectionType: 'vm', name: 'one' });
  expect(vmContext).toBe(registry.connections.getLifecycleContext(vm));
  expect(vmContext).not.toBe(registry.connections.getLifecycleContext(cluster));

  const elsewhere = {
    ...state,
    connectionType: 'kubernetes',
    name: 'one',
    endpoint: { apiURL: 'https://two' },
  } as const;
  // The name matches but the address doesn't, and that is enough for a refusal.
  expect(() => contextOf(elsewhere)).toThrow('no kubernetes connection matching provider id 0');
  expect(() => contextOf({ ...state, connectionType: 'vm', name: 'two' })).toThrow(
    'no VM connection matching provider id 0',
  );
  // The cluster object has no `connectionType`, and its type isn't inferred here, whereas the
  // container connection above was found without one.
  expect(() => contextOf(cluster)).toThrow('Unable to determine connection type for provider 0');
});

test('creates a connection through the factory of its type', async () => {
  const { provider, operations, telemetry } = await createConnection();
  const create = vi.fn(async () => {});
  provider.setKubernetesProviderConnectionFactory({ create });
  // A factory that can only initialise counts as unable to create, just like a missing one.
  provider.setContainerProviderConnectionFactory({ initialize: async () => {} });
  const parameters = { 'kind.cluster.name': 'one' };
  await operations.createProviderConnection('kubernetes', '0', parameters, logger);
  // The last argument is the cancellation token, which the caller left out.
  expect(create).toHaveBeenCalledExactlyOnceWith(parameters, logger, undefined);

  const error = 'The provider does not support container connection creation';
  await expect(operations.createProviderConnection('container', '0', {}, logger)).rejects.toThrow(error);
  // The refused attempt is tracked as well, with the provider's own id and the error.
  expect(telemetry.track).toHaveBeenCalledWith('createProviderConnection', {
    providerId: 'x',
    name: 'X',
    error,
  });
  // No VM factory has been set at all; the message is the same but for the name of the type.
  await expect(operations.createProviderConnection('vm', '0', {}, logger)).rejects.toThrow(
    'The provider does not support VM connection creation',
  );
});

test('what an extension never ends is given up with its provider', async () => {
  // A promise that never settles, as from an extension that hangs.
  const forever = () => new Promise<void>(() => {});
  const { provider, getInfo, operations } = await createConnection({
    start: forever,
    stop: forever,
    edit: forever,
  });
  provider.setContainerProviderConnectionFactory({ create: forever });
  // Not awaited yet: each operation runs up to its waiting point, so all four are pending when the
  // provider is disposed of.
  const outcomes = Promise.allSettled([
    operations.createProviderConnection('container', '0', {}, logger),
    operations.startProviderConnection('0', getInfo(), logger),
    operations.stopProviderConnection('0', getInfo(), logger),
    operations.editProviderConnection('0', getInfo(), {}, logger),
  ]);
  provider.dispose();
  const reason = new Error('X is no longer there');
  // Deletion isn't among them, because it waits for the extension directly.
  expect(await outcomes).toEqual(Array(4).fill({ status: 'rejected', reason }));
});

test('one auditor judges the values for all types, as long as it is there', async () => {
  const { provider, operations } = await createConnection();
  const records = [{ type: 'error' as const, record: 'too small' }];
  const auditor = { auditItems: async () => ({ records }) };
  // The auditor comes with the Kubernetes factory, yet the audit names no type and asks it all the
  // same.
  const factory = provider.setKubernetesProviderConnectionFactory({}, auditor);
  await expect(operations.auditConnectionParameters('0', {})).resolves.toEqual({ records });
  // The auditor leaves together with the factory it came with.
  factory.dispose();
  await expect(operations.auditConnectionParameters('0', {})).resolves.toEqual({ records: [] });
  provider.setKubernetesProviderConnectionFactory({}, auditor);
  // A later factory without an auditor takes the earlier one away, even though it is for another
  // type.
  provider.setVmProviderConnectionFactory({});
  await expect(operations.auditConnectionParameters('0', {})).resolves.toEqual({ records: [] });
});

test('a terminal passes on what is said in both directions, until it is closed', async () => {
  const data = new EventEmitter<ProviderConnectionShellAccessData>();
  const error = new EventEmitter<ProviderConnectionShellAccessError>();
  const session = { write: vi.fn(), resize: vi.fn(), close: vi.fn() };
  // Each call would hand out the same mocks, so the calls on `session` show whatever reaches a
  // terminal.
  const open = vi.fn(() => ({
    ...session,
    onData: data.event,
    onError: error.event,
    onEnd: new EventEmitter().event,
  }));
  // A terminal needs no lifecycle, so none is given.
  const { getInfo, operations } = await createConnection(undefined, { shellAccess: { open } });
  const listener = { onData: vi.fn(), onError: vi.fn(), onEnd: vi.fn() };

  const shell = operations.shellInProviderConnection('0', getInfo(), listener);
  shell.write('ls\n');
  expect(session.write).toHaveBeenCalledWith('ls\n');
  data.fire({ data: 'file' });
  error.fire({ error: 'lost' });
  shell.close();
  // Fired after closing, so the listener must still have just the one call with `file`.
  data.fire({ data: 'late' });
  expect(listener.onData).toHaveBeenCalledExactlyOnceWith('file');
  expect(listener.onError).toHaveBeenCalledExactlyOnceWith('lost');
  expect(session.close).toHaveBeenCalledOnce();

  // The status in the description decides, although the connection itself still says `started`.
  // The terminal can be used but reaches nothing, and `open` isn't called a second time.
  const closed = operations.shellInProviderConnection('0', { ...getInfo(), status: 'stopped' }, listener);
  closed.write('ls\n');
  closed.close();
  expect(open).toHaveBeenCalledOnce();
});
