import { injectable } from 'inversify';
import type { AnalyticsClient, TrackedEvent } from './AnalyticsClient.ts';

/** Connects to the analytics service. */
@injectable()
export class SegmentAnalytics {
  async connect(writeKey: string): Promise<AnalyticsClient> {
    // Loaded only here, since most starts of the application need it late or never.
    const { Analytics } = await import('@segment/analytics-node');
    let isDiscarded = false;
    const analytics = new Analytics({
      writeKey,
      // The library gathers events and has no way to forget them.
      httpClient: async (url, request) =>
        isDiscarded ? { status: 200, statusText: 'OK' } : fetch(url, request),
    });
    analytics.on('error', error => console.error('Telemetry request error:', error));
    return Object.assign(analytics, {
      discard: () => {
        isDiscarded = true;
      },
    });
  }

  /** Sends one event at once. Fails when the service doesn't take it, other than a client, which tries again for hours. */
  async deliver(writeKey: string, event: TrackedEvent): Promise<void> {
    const { Analytics } = await import('@segment/analytics-node');
    const analytics = new Analytics({ writeKey, flushAt: 1, maxRetries: 1 });
    const { promise, resolve, reject } = Promise.withResolvers<void>();
    analytics.track(event, error => (error ? reject(error) : resolve()));
    await promise;
  }
}
