import type { UsageTracker } from '../telemetry/UsageTracker.ts';

/** Records that an operation was used, and with what error it failed. */
export async function trackOperation<Result>(
  telemetry: UsageTracker,
  name: string,
  operation: () => Promise<Result>,
  properties: Record<string, unknown> = {},
): Promise<Result> {
  try {
    const result = await operation();
    telemetry.track(name, properties);
    return result;
  } catch (error: unknown) {
    telemetry.track(name, { ...properties, error });
    throw error;
  }
}
