import { messageOf } from '../messageOf.ts';

/** What crosses the bridge of an error. */
export interface Failure {
  message: string;
  name?: string;
  extra?: Record<string, unknown>;
}

/** The reply to a request of the page. */
export type Envelope<Result = unknown> = { result: Result } | { error: Failure };

export function failureOf(error: unknown): Failure {
  const message = messageOf(error);
  return error instanceof Error ? { name: error.name, message: error.message || message } : { message };
}

/** Does the work and puts its result, or its failure, into an envelope. */
export async function enveloped(work: () => unknown): Promise<Envelope> {
  try {
    return { result: await work() };
  } catch (error: unknown) {
    return { error: failureOf(error) };
  }
}

/** The result of a reply's envelope; throws the error that it carries. */
export function unwrap(reply: unknown): unknown {
  if (typeof reply !== 'object' || reply === null) throw new Error('The reply has no envelope');
  if ('error' in reply) throw errorOf(reply.error);
  // A result that is absent may be missing altogether after the way here.
  return 'result' in reply ? reply.result : undefined;
}

function errorOf(failure: unknown): Error {
  if (typeof failure !== 'object' || failure === null) return new Error(String(failure));
  const error = new Error('message' in failure ? String(failure.message) : '');
  if ('name' in failure && typeof failure.name === 'string') error.name = failure.name;
  return Object.assign(error, 'extra' in failure ? failure.extra : undefined);
}
