/*
 * Checks how objects of several kinds are turned into what their lists and pages show. Each test
 * hands a small literal object to the function of its kind and compares the derived fields, mostly
 * a status. No cluster or component is involved, so a failure points at the mapping itself. Tables
 * are used where one function has many cases, with the expected result as the last entry of a row.
 */
import type { V1ContainerState, V1Deployment, V1Job, V1Node } from '@kubernetes/client-node';
import { expect, test } from 'vitest';
import { getDeploymentUI } from './deployments/DeploymentUtils.ts';
import { getIngressUI, getPaths, getRouteUI } from './ingressesRoutes/IngressRouteUtils.ts';
import { getJobUI } from './jobs/JobUtils.ts';
import { getNodeUI } from './nodes/NodeUtils.ts';
import { getPodUI } from './pods/KubePodUtils.ts';
import { getServiceUI } from './services/KubeServiceUtils.ts';

// Ready replicas are weighed against the replicas there are: all of them run, some are degraded,
// and none, or no status at all, is stopped.
test.each<[V1Deployment['status'], string]>([
  [{ replicas: 3, readyReplicas: 3 }, 'RUNNING'],
  [{ replicas: 3, readyReplicas: 2 }, 'DEGRADED'],
  [{ replicas: 3 }, 'STOPPED'],
  [undefined, 'STOPPED'],
])('a deployment with %j is %s', (status, expected) => {
  expect(getDeploymentUI({ status }).status).toBe(expected);
});

test('a deployment of which a quota refuses some doesn’t look complete', () => {
  // The status alone would look complete with 1 of 1 ready. The spec asks for 3, and that is the
  // number to be shown.
  const spec = { replicas: 3, selector: {}, template: {} };
  const status = { replicas: 1, readyReplicas: 1 };
  expect(getDeploymentUI({ spec, status })).toMatchObject({ status: 'DEGRADED', ready: 1, replicas: 3 });
});

/**
 * A condition only counts while its status is the text 'True', so the helper sets that.
 */
const condition = (type: string) => ({ type, status: 'True' });
const complete = condition('Complete');
const failed = condition('Failed');

// Without completions in the spec, the wanted number is succeeded + active: 1 succeeded and 2
// active want 3, so the job runs on, while 1 succeeded and none active want 1, so it is done.
// Failed pods alone mean that it still runs, unless it is suspended. A failure condition wins over
// active and succeeded pods, and only a missing status is unknown; an empty one is pending.
test.each<[V1Job['spec'] & object, V1Job['status'], string]>([
  [{ completions: 3, template: {} }, { succeeded: 1, active: 1 }, 'running'],
  [{ completions: 3, template: {} }, { succeeded: 3, failed: 1 }, 'completed'],
  [{ template: {} }, { succeeded: 1, active: 2 }, 'running'],
  [{ template: {} }, { succeeded: 1, failed: 1 }, 'completed'],
  [{ completions: 3, template: {} }, { succeeded: 1, conditions: [complete] }, 'completed'],
  [{ template: {} }, { failed: 2 }, 'running'],
  [{ template: {} }, { failed: 2, conditions: [condition('Suspended')] }, 'pending'],
  [{ template: {} }, { failed: 2, active: 1, conditions: [condition('FailureTarget')] }, 'failed'],
  [{ template: {} }, { failed: 1, active: 1 }, 'running'],
  [{ template: {} }, { failed: 1, active: 1, conditions: [failed] }, 'failed'],
  [{ template: {} }, { failed: 1, succeeded: 1, conditions: [failed] }, 'failed'],
  [{ template: {} }, {}, 'pending'],
  [{ template: {} }, undefined, 'unknown'],
])('a job %j with %j is %s', (spec, status, expected) => {
  expect(getJobUI({ spec, status }).condition).toBe(expected);
});

// The container's state is the same in both rows, exit code 0; only the phase of the pod decides
// the word.
test.each([
  ['Succeeded', 'stopped'],
  // In a crash loop, a container can end well, too.
  ['Running', 'terminated'],
])('in a pod that is %s, a container that has ended is %s', (phase, expected) => {
  const fields = { image: '', imageID: '', ready: false, restartCount: 0 };
  const ended = { name: 'main', state: { terminated: { exitCode: 0 } }, ...fields };
  const [container] = getPodUI({ status: { phase, containerStatuses: [ended] } }).containers;
  expect(container?.Status).toBe(expected);
});

// The restart policy 'Always' makes an init container a sidecar. The statuses don't carry it, so
// 'proxy' and 'migrate' can only be told apart by the spec.
test('sidecars are containers of their pod, after the others; what prepares it or looks into it isn’t', () => {
  const status = (name: string, state: V1ContainerState) => ({
    ...{ name, state, image: '', imageID: '', ready: false, restartCount: 0 },
  });
  const { containers, helpers } = getPodUI({
    spec: {
      containers: [{ name: 'web' }],
      initContainers: [{ name: 'proxy', restartPolicy: 'Always' }, { name: 'migrate' }],
    },
    status: {
      phase: 'Running',
      containerStatuses: [status('web', { running: {} })],
      initContainerStatuses: [
        status('proxy', { waiting: { reason: 'CrashLoopBackOff' } }),
        status('migrate', { terminated: { exitCode: 0 } }),
      ],
      ephemeralContainerStatuses: [status('debugger', { running: {} })],
    },
  });
  // Joins name and state into one text, so that the comparisons below check the order as well.
  const describe = (listed: typeof containers) => listed.map(({ Names, Status }) => `${Names}: ${Status}`);
  expect(describe(containers)).toEqual(['web: running', 'proxy: waiting']);
  expect(describe(helpers)).toEqual(['migrate: terminated', 'debugger: running']);
});

const CONTROL_PLANE = { 'node-role.kubernetes.io/control-plane': '' };

// The role label can outweigh the control plane's own label: 'worker' does, 'storage' doesn't.
// 'master' is enough by itself, and a node without labels is a plain one.
test.each<[Record<string, string>, string]>([
  [CONTROL_PLANE, 'control-plane'],
  [{ ...CONTROL_PLANE, 'kubernetes.io/role': 'worker' }, 'node'],
  [{ ...CONTROL_PLANE, 'kubernetes.io/role': 'storage' }, 'control-plane'],
  [{ 'kubernetes.io/role': 'master' }, 'control-plane'],
  [{}, 'node'],
])('a node with the labels %j is a %s', (labels, role) => {
  expect(getNodeUI({ metadata: { labels } }).role).toBe(role);
});

test('a node is ready, or not, or has never said so; and may have a GPU', () => {
  // The resource is a second key of the capacity beside the CPU, so its name alone decides whether
  // a GPU is found.
  const node = (status: string, resource: string): V1Node => ({
    status: { conditions: [{ type: 'Ready', status }], capacity: { cpu: '4', [resource]: '1' } },
  });
  expect(getNodeUI(node('True', 'gpu.intel.com/i915'))).toMatchObject({ status: 'RUNNING', hasGpu: true });
  expect(getNodeUI(node('Unknown', 'memory'))).toMatchObject({ status: 'DEGRADED', hasGpu: false });
  // Without a Ready condition the node counts as stopped, whereas 'Unknown' above counts as
  // degraded.
  expect(getNodeUI({}).status).toBe('STOPPED');
});

test('an ingress is reached over TLS only where it has that, and a path without a host nowhere', () => {
  const backend = { service: { name: 'web', port: { number: 80 } } };
  const http = { paths: [{ path: '/a', pathType: 'Prefix', backend }] };
  // Both rules share the same paths, so the backend is listed twice, and only the host makes the
  // difference.
  const rules = [{ host: 'shop.example', http }, { http }];
  expect(getIngressUI({ spec: { rules } })).toMatchObject({
    hostPaths: [{ label: 'shop.example/a', url: 'http://shop.example/a' }, { label: '/a' }],
    backends: ['web:80', 'web:80'],
  });
  // An entry without hosts or a secret is enough for https, since only the number of entries is
  // looked at.
  const [secured] = getIngressUI({ spec: { rules, tls: [{}] } }).hostPaths;
  expect(secured?.url).toBe('https://shop.example/a');
  // A default backend belongs to no rule, so there is no path to show.
  expect(getIngressUI({ spec: { defaultBackend: backend } }).hostPaths).toEqual([]);
  // The list has no entry for what has no path, but it can be opened.
  const whole = {
    spec: { rules: [{ host: 'shop.example', http: { paths: [{ pathType: 'Prefix', backend }] } }] },
  };
  expect(getIngressUI(whole).hostPaths).toEqual([]);
  // getPaths keeps the entry that the list drops, and the address is then the bare host.
  expect(getPaths(whole)[0]?.hostPath.url).toBe('http://shop.example');

  const to = { kind: 'Service', name: 'web' };
  // With neither path nor TLS in the spec, the label is the host alone and the address is plain
  // http.
  const route = { apiVersion: 'v1', kind: 'Route', metadata: {}, spec: { host: 'shop.example', to } };
  expect(getRouteUI(route).hostPaths).toEqual([{ label: 'shop.example', url: 'http://shop.example' }]);
});

test('a service tells its ports, with those of the nodes', () => {
  const ports = [
    { port: 80, nodePort: 30080, protocol: 'TCP' },
    { port: 53, protocol: 'UDP' },
  ];
  // The node's port follows the service's own after a colon, and is left out where there is none,
  // as for port 53.
  expect(getServiceUI({ spec: { ports } }).ports).toBe('80:30080/TCP, 53/UDP');
});
