/*
 * Runs as a worker thread that serves a test cluster full of pods and changes them on request. The
 * cluster is filled and the kubeconfig written before the first message goes out, so whoever waits
 * for that message finds both ready. After that, the string 'keep changing' starts a stream of
 * changes that lasts as long as the thread, and an object with a `phase` gives that phase to the
 * first pod and is answered with the time.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { TestCluster } from '../../../packages/testing/src/cluster/TestCluster.ts';
import { writeKubeconfig } from '../../../packages/testing/src/cluster/writeKubeconfig.ts';

const { kubeconfig, namespace, pods } = workerData;
const CHANGES_PER_SECOND = 50;

/** As large as those of a usual cluster: some 4 KB, a third of it about who manages which field. */
function makePod(index, phase = 'Running') {
  // Padded, so that the names sort like the numbers: 42 becomes `pod-0042`.
  const name = `pod-${String(index).padStart(4, '0')}`;
  const managed = Object.fromEntries(
    Array.from({ length: 30 }, (_, field) => [`f:field-number-${field}`, {}]),
  );
  const container = number => ({
    name: `container-${number}`,
    image: `registry.example.com/team/service-${index % 100}:1.${index}`,
    env: Array.from({ length: 12 }, (_, variable) => ({
      name: `VARIABLE_${variable}`,
      value: `value ${index}`,
    })),
    resources: { requests: { cpu: '100m', memory: '128Mi' }, limits: { memory: '256Mi' } },
    volumeMounts: [{ name: 'data', mountPath: '/var/data' }],
  });
  return {
    apiVersion: 'v1',
    kind: 'Pod',
    metadata: {
      ...{ name, namespace },
      labels: { app: `service-${index % 100}`, 'pod-template-hash': 'abcdef' },
      managedFields: [{ manager: 'kubelet', operation: 'Update', fieldsV1: { 'f:spec': managed } }],
    },
    spec: { nodeName: `node-${index % 50}`, containers: [container(1), container(2)] },
    status: {
      phase,
      podIP: '10.0.0.1',
      conditions: ['Ready', 'Initialized', 'PodScheduled'].map(type => ({ type, status: 'True' })),
      containerStatuses: [1, 2].map(number => ({
        ...{ name: `container-${number}`, ready: true, restartCount: 0 },
        state: { running: { startedAt: '2026-01-01T00:00:00Z' } },
      })),
    },
  };
}

const cluster = await TestCluster.start();
cluster.put({ apiVersion: 'v1', kind: 'Namespace', metadata: { name: namespace } });
for (let index = 0; index < pods; index++) cluster.put(makePod(index));
await writeKubeconfig(kubeconfig, { bench: { cluster } });

let changed = 0;
const change = () => {
  changed++;
  // Goes round the pods from 1 on and leaves out pod 0, whose phase is what gets measured. With
  // 5000 pods, change 4998 takes pod 4999, and change 4999 takes pod 1 again.
  const pod = makePod(1 + (changed % (pods - 1)));
  // The counter makes the pod differ from its previous state, even on a later round.
  cluster.put({ ...pod, status: { ...pod.status, message: `change ${changed}` } });
};
parentPort.on('message', message => {
  if (message === 'keep changing') setInterval(change, 1000 / CHANGES_PER_SECOND);
  else {
    // The first row of the list, which is on the screen.
    cluster.put(makePod(0, message.phase));
    // Read after the change is in the cluster, so making the pod doesn't count.
    parentPort.postMessage(Date.now());
  }
});
parentPort.postMessage({ url: cluster.url, token: cluster.token, certificate: cluster.certificate });
