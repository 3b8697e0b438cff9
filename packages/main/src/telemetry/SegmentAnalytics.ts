import { injectable } from 'inversify';
import type { AnalyticsClient } from './AnalyticsClient.ts';

/** Connects to the analytics service. */
@injectable()
export class SegmentAnalytics {
  async connect(writeKey: string): Promise<AnalyticsClient> {
    // Loaded only here, since most starts of the application need it late or never.
    const { Analytics } = await import('@segment/analytics-node');
    const analytics = new Analytics({ writeKey });
    analytics.on('error', error => console.error('Telemetry request error:', error));
    return analytics;
  }
}
