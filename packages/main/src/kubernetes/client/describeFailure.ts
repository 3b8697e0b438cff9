import { errorCode } from '../../errors/errorCode.ts';
import { ClusterError } from './ClusterError.ts';

/** What may be told of a failure to whom it doesn't concern: the messages name users, servers and objects. */
export function describeFailure(error: unknown): string {
  if (!(error instanceof ClusterError)) return errorCode(error) ?? 'unknown';
  return [error.status, error.reason].filter(part => part !== undefined).join(' ') || error.name;
}
