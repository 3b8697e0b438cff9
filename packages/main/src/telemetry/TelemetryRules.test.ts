/*
 * Pins down when events are dropped: by daily limit, by a disabled rule, for want of a name, or by
 * chance. Time comes from the host passed in, so the daily limit is tested without waiting.
 */
import { expect, test } from 'vitest';
import { TelemetryRules } from './TelemetryRules.ts';

test('lets a frequent event pass once a day', () => {
  let time = 1000;
  const rules = new TelemetryRules({ now: () => new Date(time) });
  const passes = (eventName: string) => !rules.shouldDropEvent(eventName);

  expect(passes('listContainers')).toBe(true);
  expect(passes('listContainers')).toBe(false);
  expect(passes('listImages')).toBe(true);
  // Exactly one day after the event passed, it still counts as sent, since the comparison includes
  // the limit. One millisecond more lets it through, and the day starts again from there.
  time += 86_400_000;
  expect(passes('listContainers')).toBe(false);
  time += 1;
  expect(passes('listContainers')).toBe(true);
  expect(passes('listContainers')).toBe(false);
});

test('lets an event pass once also when two rules name it', () => {
  const rules = new TelemetryRules({ now: () => new Date() });
  // The name matches both `list.*` and `containerStats`. The time must be looked up once per
  // event, not once per rule, or the second rule would find the event just noted by the first and
  // drop it.
  expect(rules.shouldDropEvent('listAll.containerStats')).toBe(false);
  expect(rules.shouldDropEvent('listAll.containerStats')).toBe(true);
});

test('lets other events pass always, but none without a name', () => {
  const rules = new TelemetryRules({ now: () => new Date() }, [{ event: '^noise', disabled: true }]);
  expect(rules.shouldDropEvent('startContainer')).toBe(false);
  expect(rules.shouldDropEvent('startContainer')).toBe(false);
  expect(rules.shouldDropEvent('noiseOfMany')).toBe(true);
  expect(rules.shouldDropEvent('')).toBe(true);
});

test('keeps the share of events that a rule names', () => {
  const rules = new TelemetryRules({ now: () => new Date() }, [{ event: 'scroll', ratio: 0.2 }]);
  const kept = Array.from({ length: 5000 }, () => rules.shouldDropEvent('scroll')).filter(
    dropped => !dropped,
  );
  // About 5000 × 0.2 = 1000 events are expected, with a standard deviation near 28, so bounds 200
  // away make a chance failure very unlikely.
  expect(kept.length).toBeGreaterThan(800);
  expect(kept.length).toBeLessThan(1200);
});
