import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { KubeconfigUser } from '../kubeconfig/Kubeconfig.ts';

/** Why a cluster can't be looked at. The program with which the user logs in may be missing. */
export function explainFailure(error: unknown, user: KubeconfigUser | undefined): string {
  const command = findMissingCommand(error);
  if (command === undefined) return messageOf(error);
  const login = user?.exec;
  return [
    `Command not found: ${command}.`,
    'Please verify this command is installed, and specify its full path in your kubeconfig file.',
    ...(login?.installHint && login.command === command ? [login.installHint] : []),
  ].join('\n');
}

function findMissingCommand(error: unknown): string | undefined {
  const cause = error instanceof Error ? error.cause : undefined;
  // Certificates can be missing, too. And a folder in the path that is closed to the user counts for the system as a refusal.
  if (!(cause instanceof Error) || !/^spawn .* (ENOENT|EACCES)$/s.test(cause.message)) return undefined;
  return 'path' in cause && typeof cause.path === 'string' ? cause.path : undefined;
}
