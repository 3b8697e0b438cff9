/*
 * Checks what reaches the tracker when the logger and the extension sender work together, from the
 * call by an extension to the finished event. A fake tracker records the arguments of each `track`
 * call as one array, so the tests compare event names and merged properties at once.
 */
import type { TelemetryLoggerOptions } from '@velkor-desktop/api';
import { TelemetryTrustedValue } from '@velkor-desktop/core-api/telemetry-trusted-value';
import { expect, test } from 'vitest';
import { createExtensionSender, TelemetryLogger } from './TelemetryLogger.ts';

const extension = { id: 'acme.tools', publisher: 'acme', name: 'tools', version: '1.0.0' };

function createLogger(options?: TelemetryLoggerOptions) {
  const events: unknown[] = [];
  // `track` is called with name and data, so each entry is a pair such as `['acme.tools.opened',
  // {...}]`.
  const sender = createExtensionSender(extension, { track: (...event) => events.push(event) });
  return { logger: new TelemetryLogger(extension, sender, options), events };
}

test('names the extension in its events', () => {
  const { logger, events } = createLogger();
  logger.logUsage('opened', { count: new TelemetryTrustedValue(5) });
  logger.logError('no disk', { disk: 'sda' });
  const common = { 'common.extensionName': 'acme.tools', 'common.extensionVersion': '1.0.0' };
  expect(events).toEqual([
    ['acme.tools.opened', { ...common, count: 5 }],
    ['acme.tools.error', { ...common, disk: 'sda', sourceError: 'no disk' }],
  ]);
});

test('adds the properties that the extension wants in every event, unless the event has its own', () => {
  const { logger, events } = createLogger({
    ignoreBuiltInCommonProperties: true,
    additionalCommonProperties: { a: 'common', b: new TelemetryTrustedValue('common') },
  });
  // `a` is in both sources and the event's own value wins, while `b` comes from the options and
  // loses its wrapper.
  logger.logUsage('opened', { a: 'own' });
  expect(events).toEqual([['acme.tools.opened', { a: 'own', b: 'common' }]]);
});
