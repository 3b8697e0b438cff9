/*
 * Runs the relay against a plain map in place of an informer, and checks that nothing is lost or
 * reordered when the objects are split by size.
 */
import type { KubernetesObject } from '@kubernetes/client-node';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { expect, test } from 'vitest';
import type { ObjectChanges } from './ResourceInformer.ts';
import { relayChanges } from './relayChanges.ts';

test('large objects come in several messages, and small ones together', async () => {
  const objects = new Map<string, KubernetesObject>();
  const add = (count: number, size: number): void => {
    for (let index = 0; index < count; index++) {
      const uid = `${size}-${index}`;
      objects.set(uid, { metadata: { uid, name: 'x'.repeat(size) } });
    }
  };
  // One of these leaves a message below 1,000,000 letters, so a second still joins: 100 make 50
  // messages, and the small ones share the 51st.
  add(100, 900_000);
  add(1000, 10);
  const { event: onDidChange } = new EventEmitter<ObjectChanges>();
  const end = new AbortController();
  const sizes: number[] = [];
  const told: unknown[] = [];
  const tell = async (changes: { complete: boolean; changed: string }): Promise<void> => {
    sizes.push(changes.changed.length);
    told.push(...JSON.parse(changes.changed));
    // Without this the relay would wait for further changes and never return.
    if (changes.complete) end.abort();
  };
  await relayChanges({ objects, isListed: true, onDidChange }, tell, end.signal);
  expect(told).toEqual([...objects.values()]);
  expect(Math.max(...sizes)).toBeLessThan(2_000_000);
  expect(sizes).toHaveLength(51);
});
