import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { ClusterError } from '../client/ClusterError.ts';
import type { KubeconfigUser } from '../kubeconfig/Kubeconfig.ts';

const UNAUTHORIZED = 401;

/** The certificate comes from none of those that are trusted. */
const UNTRUSTED = [
  'DEPTH_ZERO_SELF_SIGNED_CERT',
  'SELF_SIGNED_CERT_IN_CHAIN',
  'UNABLE_TO_GET_ISSUER_CERT',
  'UNABLE_TO_GET_ISSUER_CERT_LOCALLY',
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
];

/** Why a cluster can't be looked at, and what the user can do about it. */
export function explainFailure(error: unknown, user: KubeconfigUser | undefined): string {
  const command = findMissingCommand(error);
  if (command === undefined) return explainRefusal(error, user);
  const login = user?.exec;
  return [
    `Command not found: ${command}.`,
    'Please verify this command is installed, and specify its full path in your kubeconfig file.',
    ...(login?.installHint && login.command === command ? [login.installHint] : []),
  ].join('\n');
}

function explainRefusal(error: unknown, user: KubeconfigUser | undefined): string {
  const { status, reason = '' } = error instanceof ClusterError ? error : {};
  if (status === UNAUTHORIZED) {
    return `The cluster does not accept the login of the user "${user?.name ?? ''}", or no longer. Please log in to it again, or get a new kubeconfig.`;
  }
  if (UNTRUSTED.includes(reason)) {
    return `${messageOf(error)}. Your kubeconfig does not trust it. If the cluster was created anew, please get its new kubeconfig.`;
  }
  return messageOf(error);
}

function findMissingCommand(error: unknown): string | undefined {
  const cause = error instanceof Error ? error.cause : undefined;
  // Certificates can be missing, too. And a folder in the path that is closed to the user counts for the system as a refusal.
  if (!(cause instanceof Error) || !/^spawn .* (ENOENT|EACCES)$/s.test(cause.message)) return undefined;
  return 'path' in cause && typeof cause.path === 'string' ? cause.path : undefined;
}
