/** Tells telemetry what is used, which nothing waits for. */
export function trackUsage(eventName: string, properties?: Record<string, unknown>): void {
  window.telemetryTrack(eventName, properties).catch((error: unknown) => {
    console.error(`Error sending ${eventName} telemetry`, error);
  });
}
