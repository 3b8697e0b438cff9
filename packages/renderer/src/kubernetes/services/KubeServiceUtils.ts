/*
 * Turns a service from the cluster into the fields of its row, with addresses and ports joined to
 * text.
 */
import type { V1Service, V1ServicePort } from '@kubernetes/client-node';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

interface ServiceDetails extends KindDetails {
  type: string;
  clusterIP: string;
  loadBalancerIPs?: string;
  ports: string;
}

export type ServiceUI = KubernetesRow & ServiceDetails;

/**
 * The status is fixed and not read from the service. Ingress entries without an ip are dropped, as
 * flatMap flattens the empty list; with no ingress at all the field stays undefined.
 */
export function getServiceUI({ spec, status }: V1Service): ServiceDetails {
  return {
    status: 'RUNNING',
    type: spec?.type ?? '',
    clusterIP: spec?.clusterIP ?? '',
    loadBalancerIPs: status?.loadBalancer?.ingress?.flatMap(({ ip }) => ip ?? []).join(', '),
    ports: (spec?.ports ?? []).map(describePort).join(', '),
  };
}

/** With the port of the nodes, where the service has one: "80:30080/TCP". */
export function describePort({ port, nodePort, protocol = 'TCP' }: V1ServicePort): string {
  // Without a nodePort, or with 0, the middle part is left out: "80/TCP".
  return `${port}${nodePort ? `:${nodePort}` : ''}/${protocol}`;
}
