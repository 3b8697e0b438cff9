import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Uri } from '@velkor-desktop/core-api/uri';
import type { TelemetryLogger, TelemetryLoggerOptions, TelemetrySender } from './telemetry.d.ts';

export interface Clipboard {
  readText(): Promise<string>;
  writeText(text: string): Promise<void>;
}

/** The application and the system that it runs on. */
export interface EnvNamespace {
  readonly appName: string;
  readonly isMac: boolean;
  readonly isWindows: boolean;
  readonly isLinux: boolean;
  /** The scheme of the links that the system opens with the application. */
  readonly urlProtocol: string;
  readonly clipboard: Clipboard;
  /** Resolves with whether the link was opened: the user may refuse. */
  openExternal(uri: Uri): Promise<boolean>;

  readonly isTelemetryEnabled: boolean;
  readonly onDidChangeTelemetryEnabled: Event<boolean>;
  /** Without a sender the events go where the application's go. */
  createTelemetryLogger(sender?: TelemetrySender, options?: TelemetryLoggerOptions): TelemetryLogger;
}
