import { expect, test } from 'vitest';
import { providers } from './providers.ts';

test('preflight checks are reported by their start and their end', () => {
  const reported: unknown[] = [];
  const { listener, request } = providers.operations.runUpdatePreflightChecks.open('3', {
    startCheck: check => reported.push(['start', check]),
    endCheck: check => reported.push(['end', check]),
  });
  expect(request(7)).toEqual(['3', 7]);
  listener.onData({ type: 'start', status: { name: 'Memory' } });
  listener.onData({ type: 'stop', status: { name: 'Memory', successful: true } });
  expect(reported).toEqual([
    ['start', { name: 'Memory' }],
    ['end', { name: 'Memory', successful: true }],
  ]);
});

test("a provider's log goes to the callback of each line's level", () => {
  const lines: unknown[] = [];
  const callbackOf = (level: string) => (values: unknown[]) => lines.push([level, ...values]);
  const { listener } = providers.operations.startReceiveLogs.open(
    '3',
    callbackOf('log'),
    callbackOf('warn'),
    callbackOf('error'),
  );
  listener.onData('warn', ['low on', 'memory']);
  listener.onData('log', ['started']);
  expect(lines).toEqual([
    ['warn', 'low on', 'memory'],
    ['log', 'started'],
  ]);
});

test('streams with names of their own reply on those', () => {
  expect(providers.channel('cleanupProviders')).toBe('provider-registry:cleanup');
  expect(providers.replyChannel('cleanupProviders', 'onData')).toBe('provider-registry:cleanup-onData');
  expect(providers.replyChannel('runInstallPreflightChecks', 'onData')).toBe(
    'provider-registry:installPreflightChecksUpdate',
  );
});
