/** What telemetry needs of an analytics service's library. */
export interface AnalyticsClient {
  identify(user: { anonymousId: string; traits: Record<string, unknown> }): void;
  track(event: TrackedEvent): void;
  page(view: AnalyticsEvent & { name?: string }): void;
  /** Sends what is waiting, as far as the time in milliseconds allows, and takes nothing more. */
  closeAndFlush(options: { timeout: number }): Promise<void>;
  /** Sends nothing from now on, not even what is waiting. */
  discard(): void;
}

export interface AnalyticsEvent {
  anonymousId: string;
  context: Record<string, unknown>;
  integrations: Record<string, boolean>;
}

export interface TrackedEvent extends AnalyticsEvent {
  event: string;
  properties: Record<string, unknown>;
}
