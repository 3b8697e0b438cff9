/*
 * Returns a copy of a pod spec in which the security context of each entry in containers is
 * tightened; the objects passed in stay unchanged.
 */
import type { V1Container, V1PodSpec } from '@kubernetes/client-node';

const ALLOWED_PROFILES = ['RuntimeDefault', 'Localhost'];

/** What the restricted Pod Security Standard asks of containers. */
export function applyRestrictedSecurityContext(spec: V1PodSpec): V1PodSpec {
  return { ...spec, containers: spec.containers.map(restrict) };
}

function restrict({ securityContext = {}, ...container }: V1Container): V1Container {
  // The default only replaces undefined, so an explicit false stays false.
  const { runAsNonRoot = true, seccompProfile, capabilities } = securityContext;
  // A missing type becomes '', which isn't in the list, so that container gets RuntimeDefault.
  const isAllowed = ALLOWED_PROFILES.includes(seccompProfile?.type ?? '');
  return {
    ...container,
    securityContext: {
      ...securityContext,
      allowPrivilegeEscalation: false,
      runAsNonRoot,
      seccompProfile: isAllowed ? seccompProfile : { ...seccompProfile, type: 'RuntimeDefault' },
      capabilities: { ...capabilities, drop: [...new Set([...(capabilities?.drop ?? []), 'ALL'])] },
    },
  };
}
