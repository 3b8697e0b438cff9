/*
 * Checks that the hour of the host's clock picks the first guide.
 */
import { expect, test } from 'vitest';
import { product } from '../product/product.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { WelcomeMessagesProvider } from './WelcomeMessagesProvider.ts';

test('the guides begin with another one every hour', () => {
  const ids = product.learningCenter.guides.map(({ id }) => id);
  const firstAt = (hour: number): string | undefined => {
    // Built in local time, as `getHours` reads it, so the time zone doesn't matter.
    const host = createTestHost({ now: () => new Date(2030, 0, 1, hour) });
    return new WelcomeMessagesProvider(product, host).listGuides()[0]?.id;
  };
  expect([0, 10, 23].map(firstAt)).toEqual([0, 10, 23].map(hour => ids[hour % ids.length]));
});
