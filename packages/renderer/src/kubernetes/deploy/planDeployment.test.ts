/*
 * Runs planDeployment on small pods and compares the returned plan with the expected one. The
 * tests share one manifest and one set of options, which they override by spreading, so a call
 * that changed its input would disturb the tests after it.
 */
import type { V1Pod } from '@kubernetes/client-node';
import { expect, test } from 'vitest';
import { planDeployment } from './planDeployment.ts';

/**
 * Two of the three ports have a hostPort, so two services come of it; the volume and its mount are
 * there to be removed.
 */
const manifest: V1Pod = {
  kind: 'Pod',
  metadata: { name: 'shop' },
  spec: {
    volumes: [{ name: 'data' }],
    containers: [
      {
        name: 'web',
        volumeMounts: [{ name: 'data', mountPath: '/data' }],
        ports: [
          { containerPort: 80, hostPort: 8080 },
          { containerPort: 53, hostPort: 9090, protocol: 'UDP' },
          { containerPort: 1 },
        ],
      },
    ],
  },
};
const options = { useServices: true, useRestricted: false, createIngress: false };

test('services take the place of the ports of the host, and routes lead to them', () => {
  // A deep copy, since a mere reference would change along with the manifest and the last
  // comparison would prove nothing.
  const before = structuredClone(manifest);
  const { pod, services, routes } = planDeployment(manifest, { ...options, routesGroup: 'route.example' });
  expect(services.map(({ metadata, spec }) => [metadata?.name, spec?.ports?.[0], spec?.selector])).toEqual([
    ['shop-8080', { name: 'shop-8080', port: 8080, protocol: 'TCP', targetPort: 80 }, { app: 'shop' }],
    ['shop-9090', { name: 'shop-9090', port: 9090, protocol: 'UDP', targetPort: 53 }, { app: 'shop' }],
  ]);
  // The route names the container's port 53, not the 9090 of the service.
  expect(routes[1]).toMatchObject({
    apiVersion: 'route.example/v1',
    spec: { port: { targetPort: 53 }, to: { name: 'shop-9090' }, tls: { termination: 'edge' } },
  });
  expect(pod.spec).toEqual({
    containers: [
      {
        name: 'web',
        ports: [{ containerPort: 80 }, { containerPort: 53, protocol: 'UDP' }, { containerPort: 1 }],
      },
    ],
  });
  // The next attempt begins with the same.
  expect(manifest).toEqual(before);
});

test('a port that is open for two protocols has one service', () => {
  const ports = [
    { containerPort: 53, hostPort: 53 },
    { containerPort: 5353, hostPort: 53, protocol: 'UDP' },
  ];
  // Each port is listed twice, so four entries must shrink to one per protocol.
  const pod = {
    metadata: { name: 'dns' },
    spec: { containers: [{ name: 'dns', ports: [...ports, ...ports] }] },
  };
  // The first protocol takes the plain name; the second gets a suffix, because port names within a
  // service have to differ.
  expect(planDeployment(pod, options).services.map(({ spec }) => spec?.ports)).toEqual([
    [
      { name: 'dns-53', port: 53, protocol: 'TCP', targetPort: 53 },
      { name: 'dns-53-udp', port: 53, protocol: 'UDP', targetPort: 5353 },
    ],
  ]);
});

test('without services the ports of the host stay, but nothing of the engine’s volumes', () => {
  const { pod, services } = planDeployment(manifest, { ...options, useServices: false });
  expect(services).toEqual([]);
  expect(pod.spec).toEqual({ containers: [{ name: 'web', ports: manifest.spec?.containers[0]?.ports }] });
});

test('an ingress leads to the only service, or to the chosen one', () => {
  const plan = (ingressPort?: number, pod = manifest) =>
    planDeployment(pod, { ...options, createIngress: true, ingressPort });
  expect(() => plan()).toThrow('You need to specify a port to create an ingress.');
  // Port 1 is a containerPort in the manifest, but only the host ports 8080 and 9090 can be
  // chosen.
  expect(() => plan(1)).toThrow('Unable to find the service that matches');
  // Without containers there are no services, and that is reported before the port is looked at.
  expect(() => plan(1, { metadata: { name: 'web' } })).toThrow('must have a Service');
  const backend = { service: { name: 'shop-9090', port: { number: 9090 } } };
  expect(plan(9090).ingresses[0]?.spec).toEqual({ defaultBackend: backend });
});

test('the restricted profile keeps what is stricter already', () => {
  const securityContext = {
    privileged: false,
    runAsNonRoot: false,
    seccompProfile: { type: 'Localhost', localhostProfile: 'mine' },
    capabilities: { add: ['CHOWN'], drop: ['ALL'] },
  };
  // Without a context the key is left out entirely, as in a manifest that never mentions it.
  const restrict = (context?: object) =>
    planDeployment(
      { spec: { containers: [{ name: 'web', ...(context && { securityContext: context }) }] } },
      { ...options, useRestricted: true },
    ).pod.spec?.containers[0]?.securityContext;
  // The explicit runAsNonRoot: false survives, and ALL isn't added to drop a second time.
  expect(restrict(securityContext)).toEqual({ ...securityContext, allowPrivilegeEscalation: false });
  expect(restrict()).toEqual({
    allowPrivilegeEscalation: false,
    runAsNonRoot: true,
    seccompProfile: { type: 'RuntimeDefault' },
    capabilities: { drop: ['ALL'] },
  });
});
