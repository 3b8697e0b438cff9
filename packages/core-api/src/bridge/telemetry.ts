import type { FeedbackProperties } from '../feedback.ts';
import type { TelemetryMessages } from '../telemetry-messages.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const telemetry = area(
  'telemetry',
  {
    getTelemetryMessages: request<[], TelemetryMessages>(),
    telemetryTrack: request<[eventName: string, properties?: Record<string, unknown>], void>(),
    telemetryPage: request<[pageName: string], void>(),
    /** The user has agreed: what was held back is sent. */
    telemetryConfigure: request<[], void>(),
    sendFeedback: request<[feedback: FeedbackProperties], void>('feedback:send'),
  },
  'telemetry',
);
