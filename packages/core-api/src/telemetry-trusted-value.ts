/** Marks a value of a telemetry event as free of personal data: it is sent as it is. */
export class TelemetryTrustedValue<T = unknown> {
  readonly value: T;

  constructor(value: T) {
    this.value = value;
  }
}
