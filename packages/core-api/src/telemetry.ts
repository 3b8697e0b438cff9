/**
 * Gives the section and property names of the telemetry settings as literal types.
 */
export const TelemetrySettings = {
  SectionName: 'telemetry',
  Check: 'check',
  Enabled: 'enabled',
} as const;
