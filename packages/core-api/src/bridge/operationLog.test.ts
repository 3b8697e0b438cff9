import { expect, test } from 'vitest';
import { cliTools } from './cliTools.ts';
import { operationLog } from './operationLog.ts';
import { providerConnections } from './providerConnections.ts';

test("hands back the operation's key, and passes over levels that the page doesn't know", () => {
  const messages: unknown[] = [];
  const { onData } = operationLog('key', (...message) => messages.push(message));
  Reflect.apply(onData, undefined, ['log', ['pulling', 1]]);
  Reflect.apply(onData, undefined, ['debug', ['hidden']]);
  Reflect.apply(onData, undefined, ['finish']);
  expect(messages).toEqual([
    ['key', 'log', ['pulling', 1]],
    ['key', 'finish', undefined],
  ]);
});

test('connections and tools are logged on the channels that the main process uses', () => {
  expect(providerConnections.replyChannel('createVmProviderConnection', 'onData')).toBe(
    'provider-registry:taskConnection-onData',
  );
  expect(cliTools.replyChannel('updateCliTool', 'onData')).toBe('provider-registry:updateCliTool-onData');
  expect(cliTools.replyChannel('uninstallCliTool', 'onData')).toBe('provider-registry:installCliTool-onData');
});
