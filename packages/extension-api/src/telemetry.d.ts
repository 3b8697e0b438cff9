import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';

/** Takes the events of an extension in place of the application. */
export interface TelemetrySender {
  sendEventData(eventName: string, data?: Record<string, unknown>): void;
  sendErrorData(error: Error, data?: Record<string, unknown>): void;
}

export interface TelemetryLoggerOptions {
  /** Added to every event. */
  readonly additionalCommonProperties?: Record<string, unknown>;
  /** Leaves out the extension's name and version. */
  readonly ignoreBuiltInCommonProperties?: boolean;
}

/** Records what the extension is used for, if the user has agreed to it. */
export interface TelemetryLogger {
  readonly isUsageEnabled: boolean;
  readonly isErrorsEnabled: boolean;
  readonly onDidChangeEnableStates: Event<TelemetryLogger>;
  logUsage(eventName: string, data?: Record<string, unknown>): void;
  logError(error: Error | string, data?: Record<string, unknown>): void;
  dispose(): void;
}
