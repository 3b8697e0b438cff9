import type { UsageTracker } from '../host/UsageTracker.ts';
import { EngineError } from './client/EngineError.ts';

/** Records that an operation was used, and with what error it failed. */
export async function trackOperation<Result>(
  telemetry: UsageTracker,
  name: string,
  operation: () => Promise<Result>,
  properties: Record<string, unknown> = {},
  describeError: (error: unknown) => unknown = withoutEngineText,
): Promise<Result> {
  try {
    const result = await operation();
    telemetry.track(name, properties);
    return result;
  } catch (error: unknown) {
    telemetry.track(name, { ...properties, error: describeError(error) });
    throw error;
  }
}

/** What engines say names the user's containers, images and registries, which are nobody else's business. */
export function withoutEngineText(error: unknown): unknown {
  return error instanceof EngineError ? `HTTP code ${error.statusCode}` : error;
}

/** Leaves out also what isn't an engine's refusal but holds such names all the same. */
export function withoutText(error: unknown): unknown {
  const described = withoutEngineText(error);
  return described instanceof Error ? described.name : described;
}
