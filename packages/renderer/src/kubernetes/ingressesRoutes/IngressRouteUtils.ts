/*
 * Turns ingresses and routes into the same details, so that one list can show both. An ingress is
 * first spread into its paths by getPaths, from which the addresses and backends are taken; a
 * route has just one address.
 */
import type { V1HTTPIngressPath, V1Ingress, V1IngressBackend } from '@kubernetes/client-node';
import type { HarvikRoute } from '@velkor-desktop/core-api/kubernetes-resources';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

export interface HostPath {
  label: string;
  /** Absent where no host is named. */
  url?: string;
}

interface IngressRouteDetails extends KindDetails {
  hostPaths: readonly HostPath[];
  /** What answers there. */
  backends: readonly string[];
}

export type IngressRouteUI = KubernetesRow & IngressRouteDetails;

export function getIngressUI(ingress: V1Ingress): IngressRouteDetails {
  // The two lists needn't be equally long: an entry without a path gives no address here, but
  // still its backend.
  const paths = getPaths(ingress);
  return {
    status: 'RUNNING',
    hostPaths: paths.flatMap(({ path, hostPath }) => (path.path ? hostPath : [])),
    backends: paths.flatMap(({ path }) => describeBackend(path.backend) ?? []),
  };
}

export function getRouteUI({ spec }: HarvikRoute): IngressRouteDetails {
  // A route without a spec still gets one address, with an empty label.
  const { host = '', path = '', tls, to } = spec ?? {};
  return {
    status: 'RUNNING',
    hostPaths: [toHostPath(host, path, tls !== undefined)],
    backends: to ? [`${to.kind} ${to.name}`] : [],
  };
}

/** All paths of an ingress, with the addresses at which they are found. */
export function getPaths({ spec }: V1Ingress): { path: V1HTTPIngressPath; hostPath: HostPath }[] {
  // One TLS entry makes all hosts of the ingress https, whichever hosts it names.
  const isSecure = Boolean(spec?.tls?.length);
  return (spec?.rules ?? []).flatMap(({ host, http }) =>
    (http?.paths ?? []).map(path => ({
      path,
      hostPath: toHostPath(host, path.path ?? '', isSecure),
    })),
  );
}

export function describeBackend({ service, resource }: V1IngressBackend): string | undefined {
  // A port that has only a name is left out: 'web:80' with a number, else 'web'.
  if (service) return service.port?.number ? `${service.name}:${service.port.number}` : service.name;
  return resource && `${resource.kind} ${resource.name}`;
}

function toHostPath(host: string | undefined, path: string, isSecure: boolean): HostPath {
  // Without a host there is nothing to link to, so only the path is shown.
  if (!host) return { label: path };
  const label = `${host}${path}`;
  return { label, url: `${isSecure ? 'https' : 'http'}://${label}` };
}
