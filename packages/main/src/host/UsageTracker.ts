/** Records what the application is used for, as far as the user allows it. */
export interface UsageTracker {
  track(eventName: string, properties?: Record<string, unknown>): void;
}

/** Under this symbol the container holds the `UsageTracker`. */
export const UsageTracker = Symbol.for('UsageTracker');
