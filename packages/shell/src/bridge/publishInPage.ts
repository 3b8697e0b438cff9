import type { Outcome } from './reportOutcomes.ts';

/**
 * Gives the page's scripts what `reportOutcomes` prepared: functions return or throw again as they did at first. Runs in
 * the page's own script context, from its text: it uses nothing from outside.
 */
export function publishInPage(entries: Record<string, unknown>): void {
  const settle = (outcome: Outcome): unknown => {
    if (!('error' in outcome)) return outcome.holdsFunctions ? restore(outcome.value) : outcome.value;
    const { name, message, fields } = outcome.error;
    throw Object.assign(new Error(message), { name }, fields);
  };

  /** Plain data stays as it is; what holds functions is frozen. */
  const restore = (value: unknown): unknown => {
    if (typeof value === 'function') {
      return (...args: unknown[]) => {
        const outcome = value(...args);
        return outcome instanceof Promise ? outcome.then(settle) : settle(outcome);
      };
    }
    if (typeof value !== 'object' || value === null) return value;
    const fields = Object.entries(value);
    const restored = fields.map(([key, field]) => [key, restore(field)] as const);
    if (restored.every(([, field], index) => Object.is(field, fields[index]?.[1]))) return value;
    return Object.freeze(
      Array.isArray(value) ? restored.map(([, field]) => field) : Object.fromEntries(restored),
    );
  };

  for (const [name, value] of Object.entries(entries)) {
    Object.defineProperty(globalThis, name, { value: restore(value), enumerable: true });
  }
}
