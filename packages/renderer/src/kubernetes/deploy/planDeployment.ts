/*
 * Computes the objects to create for a pod without calling a cluster. Services are derived from
 * the host ports first, because routes and the ingress are built from them; the pod's spec is then
 * stripped of engine parts and, if asked for, restricted. Input is copied rather than changed, and
 * a failed choice of ingress service throws before any plan is returned.
 */
import type { V1Container, V1Ingress, V1Pod, V1PodSpec, V1Service } from '@kubernetes/client-node';
import type { HarvikRoute } from '@velkor-desktop/core-api/kubernetes-resources';
import { applyRestrictedSecurityContext } from './applyRestrictedSecurityContext.ts';
import { IngressWarning } from './IngressWarning.ts';
import { listHostPorts } from './listHostPorts.ts';

export interface DeploymentOptions {
  /**
   * Without services there are no routes either, and asking for an ingress throws.
   */
  useServices: boolean;
  useRestricted: boolean;
  /** The group of the API that has them; nothing when there are to be none. */
  routesGroup?: string;
  createIngress: boolean;
  /** Which of several host ports the ingress leads to. */
  ingressPort?: number;
}

/** What a deployment creates, in this order. */
export interface DeploymentPlan {
  pod: V1Pod;
  services: V1Service[];
  routes: HarvikRoute[];
  ingresses: V1Ingress[];
}

/** Turns an engine's description of a pod into what a cluster takes. The description stays as it is. */
export function planDeployment(manifest: V1Pod, options: DeploymentOptions): DeploymentPlan {
  const { useServices, useRestricted, routesGroup, createIngress } = options;
  const name = manifest.metadata?.name ?? '';
  // This reads the original spec, as the adapted one no longer has the host ports.
  const services = useServices ? createServices(name, manifest.spec) : [];
  const routes = routesGroup === undefined ? [] : services.map(service => createRoute(service, routesGroup));
  const ingresses = createIngress ? [createIngressOf(name, chooseService(services, options))] : [];
  const spec = manifest.spec && withoutEngineParts(manifest.spec, useServices);
  // A manifest without a spec yields a pod whose spec is undefined, restricted or not.
  const pod = { ...manifest, spec: spec && useRestricted ? applyRestrictedSecurityContext(spec) : spec };
  return { pod, services, routes, ingresses };
}

/**
 * Makes one service per distinct host port: pod shop with hostPort 8080 gives shop-8080.
 */
function createServices(pod: string, spec?: V1PodSpec): V1Service[] {
  const exposed = (spec?.containers ?? []).flatMap(({ ports = [] }) => ports);
  return listHostPorts(spec).map(port => {
    const name = `${pod}-${port}`;
    // Keyed by protocol, so duplicates collapse; if they disagree on containerPort, the last one
    // counts.
    const byProtocol = new Map(
      exposed
        .filter(({ hostPort }) => hostPort === port)
        .map(({ protocol = 'TCP', containerPort }) => [protocol, containerPort]),
    );
    // For dns with host port 53 on TCP and UDP the names are dns-53 and dns-53-udp.
    const ports = Array.from(byProtocol, ([protocol, targetPort], index) => ({
      name: index === 0 ? name : `${name}-${protocol.toLowerCase()}`,
      ...{ port, protocol, targetPort },
    }));
    // The service finds its pod by an app label that equals the pod's name.
    return { apiVersion: 'v1', kind: 'Service', metadata: { name }, spec: { ports, selector: { app: pod } } };
  });
}

/**
 * Uses the first port's targetPort, the port inside the container, where the ingress uses the
 * service's own port.
 */
function createRoute({ metadata, spec }: V1Service, group: string): HarvikRoute {
  const name = metadata?.name ?? '';
  return {
    apiVersion: `${group}/v1`,
    kind: 'Route',
    metadata: { name },
    spec: {
      port: { targetPort: spec?.ports?.[0]?.targetPort ?? 0 },
      to: { kind: 'Service', name },
      tls: { termination: 'edge' },
    },
  };
}

function chooseService(services: readonly V1Service[], { ingressPort }: DeploymentOptions): V1Service {
  const [first, second] = services;
  if (!first) {
    throw new IngressWarning(
      'In order to create an Ingress a Pod must have a Service associated to a port mapping. Check that your container(s) has a port exposed correctly in order to generate a Service.',
    );
  }
  // A single service is taken whatever ingressPort says.
  if (!second) return first;
  if (ingressPort === undefined) throw new IngressWarning('You need to specify a port to create an ingress.');
  // Looking at the first port is enough, since all ports of a service made here share one host
  // port number.
  const chosen = services.find(({ spec }) => spec?.ports?.[0]?.port === ingressPort);
  if (!chosen) throw new Error('Unable to find the service that matches the port you want to expose.');
  return chosen;
}

function createIngressOf(name: string, { metadata, spec }: V1Service): V1Ingress {
  const service = { name: metadata?.name ?? '', port: { number: spec?.ports?.[0]?.port } };
  return {
    apiVersion: 'networking.k8s.io/v1',
    kind: 'Ingress',
    metadata: { name },
    spec: { defaultBackend: { service } },
  };
}

/** The engine's volumes are not on the cluster, nor what mounts them; services stand for its ports. */
function withoutEngineParts({ volumes, ...spec }: V1PodSpec, useServices: boolean): V1PodSpec {
  // Taking volumeMounts and hostPort out by destructuring leaves the original container untouched.
  // A container without ports gets no ports key.
  const adapt = ({ volumeMounts, ports, ...container }: V1Container): V1Container => ({
    ...container,
    ...(ports && { ports: useServices ? ports.map(({ hostPort, ...port }) => port) : ports }),
  });
  // Init containers can mount the engine's volumes as well, so they are adapted too; the key stays
  // absent if it was.
  const { initContainers } = spec;
  return {
    ...spec,
    containers: spec.containers.map(adapt),
    ...(initContainers && { initContainers: initContainers.map(adapt) }),
  };
}
