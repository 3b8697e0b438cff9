/*
 * Turns an extension's usage and error reports into events for the application's tracker. The
 * logger merges common properties with those of the call, unwraps trusted values and passes the
 * result to a sender. The sender made here puts the extension's id before the event name and
 * reduces an error to its message.
 */
import type { TelemetryLoggerOptions, TelemetrySender } from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';
import { TelemetryTrustedValue } from '@velkor-desktop/core-api/telemetry-trusted-value';
import type { UsageTracker } from '../host/UsageTracker.ts';

type Extension = Pick<ExtensionDescriptor, 'id' | 'publisher' | 'name' | 'version'>;

/** Records what an extension is used for. */
export class TelemetryLogger {
  readonly isUsageEnabled = true;
  readonly isErrorsEnabled = true;
  readonly onDidChangeEnableStates = new EventEmitter<TelemetryLogger>().event;
  readonly #sender: TelemetrySender;
  readonly #options: TelemetryLoggerOptions;
  /**
   * Not readonly, because `dispose` replaces it with an empty object.
   */
  #commonProperties: Record<string, unknown>;

  constructor(extension: Extension, sender: TelemetrySender, options: TelemetryLoggerOptions = {}) {
    this.#sender = sender;
    this.#options = options;
    this.#commonProperties = {
      'common.extensionName': `${extension.publisher}.${extension.name}`,
      'common.extensionVersion': extension.version,
    };
  }

  logUsage(eventName: string, data?: Record<string, unknown>): void {
    this.#sender.sendEventData(eventName, this.#prepare(data));
  }

  logError(error: Error | string, data?: Record<string, unknown>): void {
    // A plain string is wrapped, so a sender can rely on getting an `Error` with a `message`.
    this.#sender.sendErrorData(typeof error === 'string' ? new Error(error) : error, this.#prepare(data));
  }

  /**
   * Later spreads win: an event's own property replaces an additional one of the same name, which
   * in turn replaces a built-in one.
   */
  #prepare(data: Record<string, unknown> = {}): Record<string, unknown> {
    const { additionalCommonProperties, ignoreBuiltInCommonProperties } = this.#options;
    const properties = {
      ...(ignoreBuiltInCommonProperties ? {} : this.#commonProperties),
      ...additionalCommonProperties,
      ...data,
    };
    // Unwrapping comes after the merge, so it covers wrapped values from the options as well as
    // from the call. It looks only at the top level: a wrapper inside a nested object stays.
    return Object.fromEntries(
      Object.entries(properties).map(([name, value]) => [
        name,
        value instanceof TelemetryTrustedValue ? value.value : value,
      ]),
    );
  }

  /**
   * Logging still works afterwards, but events then lack the extension's name and version.
   * Additional properties from the options are still added.
   */
  dispose(): void {
    this.#commonProperties = {};
  }
}

/** Sends the events of an extension with the application's own, under the extension's id. */
export function createExtensionSender(
  { id }: Pick<Extension, 'id'>,
  telemetry: UsageTracker,
): TelemetrySender {
  return {
    sendEventData: (eventName, data) => telemetry.track(`${id}.${eventName}`, data),
    // `sourceError` stands last, so a property of that name in the data can't hide the message.
    // All errors of one extension share one event name, such as `acme.tools.error`.
    sendErrorData: (error, data) => telemetry.track(`${id}.error`, { ...data, sourceError: error.message }),
  };
}
