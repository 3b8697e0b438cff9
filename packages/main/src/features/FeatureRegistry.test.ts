/*
 * Registers, replaces and disposes the features of two extensions, and checks the complete list
 * sent after each step as well as the one channel that is handled.
 */
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, test } from 'vitest';
import { FeatureRegistry } from './FeatureRegistry.ts';

test('announces all features after each change of an extension', () => {
  const apiSender = new RecordingApiSender();
  const channels: string[] = [];
  const registry = new FeatureRegistry(channel => channels.push(channel), apiSender);
  registry.init();

  registry.registerFeatures('acme.a', ['one', 'two']);
  const b = registry.registerFeatures('acme.b', ['two']);
  // Replacing keeps the extension's place in the map, so `three` still comes before `two`.
  registry.registerFeatures('acme.a', ['three']);
  b.dispose();

  expect(channels).toEqual(['feature-registry:getRegisteredFeatures']);
  expect(apiSender.dataOf('feature-registry:features-updated')).toEqual([
    ['one', 'two'],
    ['one', 'two', 'two'],
    ['three', 'two'],
    ['three'],
  ]);
});
