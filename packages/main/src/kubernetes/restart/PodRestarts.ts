import { setTimeout as sleep } from 'node:timers/promises';
import type { V1Job, V1ObjectMeta, V1Pod, V1PodList, V1Scale } from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { raceWithTimeout } from '../../async/raceWithTimeout.ts';
import type { UsageTracker } from '../../telemetry/UsageTracker.ts';
import { apiPath } from '../client/apiPath.ts';
import { ClusterError } from '../client/ClusterError.ts';
import { describeFailure } from '../client/describeFailure.ts';
import type { CurrentContext, Place } from '../kubeconfig/CurrentContext.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import { persist } from './persist.ts';

/** How long pods have to go after a controller was told to have none. */
const SCALE_PAUSE = 10_000;
/** Beyond the time that a pod is given to end by itself. */
const DELETION_TIMEOUT = 60_000;
const DELETION_INTERVAL = 1000;
const DEFAULT_GRACE_PERIOD = 30;

/** How long the application's end may take for it. */
const LONGEST_END = 90_000;

/** Where the API has the controllers whose pods come back when they are scaled. */
const scalable = new Map([
  ['Deployment', 'deployments'],
  ['ReplicaSet', 'replicasets'],
  ['StatefulSet', 'statefulsets'],
]);

/** The cluster sets these labels itself, for the job that it has deleted. */
const JOB_LABELS = [
  'controller-uid',
  'batch.kubernetes.io/controller-uid',
  'batch.kubernetes.io/job-name',
  'job-name',
];

interface Pauses {
  scale: number;
  deletionInterval: number;
}

/**
 * Restarts pods, which Kubernetes itself can't do: by way of what controls them, or by creating them anew. Whatever is taken away
 * for that is brought back, also when the application ends in the meantime.
 */
export class PodRestarts {
  readonly #running = new Map<string, Promise<void>>();
  readonly #end = new AbortController();

  constructor(
    private readonly current: CurrentContext,
    private readonly paths: ResourcePaths,
    private readonly telemetry: UsageTracker,
    private readonly pauses: Pauses = { scale: SCALE_PAUSE, deletionInterval: DELETION_INTERVAL },
  ) {}

  async restartPod(name: string, scope: KubernetesScope): Promise<void> {
    try {
      await this.#restart(name, this.current.find(scope));
      this.telemetry.track('kubernetesRestartPod');
    } catch (error: unknown) {
      this.telemetry.track('kubernetesRestartPod', { error: describeFailure(error) });
      throw error;
    }
  }

  /** Waits until everything is back, unless the clusters don't answer. */
  async asyncDispose(): Promise<void> {
    this.#end.abort();
    const all = Promise.allSettled(this.#running.values());
    await raceWithTimeout(all, LONGEST_END, 'Bringing back the pods that were being restarted');
  }

  async #restart(name: string, place: Place): Promise<void> {
    const pod = await place.client.request<V1Pod>(this.paths.objectOf('pods', place.namespace, name));
    const controller = pod.metadata?.ownerReferences?.find(owner => owner.controller);
    if (!controller) {
      return this.#once(place, `Pod/${name}`, () => this.#recreatePod(place, name, pod));
    }
    const resource = scalable.get(controller.kind);
    const start = () => {
      if (resource) return this.#scaleDownAndUp(place, resource, controller.name);
      if (controller.kind === 'Job') return this.#recreateJob(place, controller.name);
      throw new Error(`"${name}" belongs to a ${controller.kind}, whose pods can't be restarted.`);
    };
    return this.#once(place, `${controller.kind}/${controller.name}`, async () => start());
  }

  /** Who wants the same while it goes on gets the same result: a second one would find things half taken away. */
  #once({ client, namespace }: Place, what: string, restart: () => Promise<void>): Promise<void> {
    const key = `${client.address}/${namespace}/${what}`;
    const running = this.#running.get(key) ?? restart().finally(() => this.#running.delete(key));
    this.#running.set(key, running);
    return running;
  }

  async #scaleDownAndUp({ client, namespace }: Place, resource: string, name: string): Promise<void> {
    const path = apiPath`/apis/apps/v1/namespaces/${namespace}/${resource}/${name}/scale`;
    const read = async (): Promise<number> => (await client.request<V1Scale>(path)).spec?.replicas ?? 0;
    const scale = (replicas: number): Promise<unknown> =>
      client.request(path, {
        method: 'PATCH',
        body: { spec: { replicas } },
        contentType: 'application/merge-patch+json',
      });

    const replicas = await read();
    try {
      await scale(0);
      await this.#pause(this.pauses.scale);
    } finally {
      // Unless somebody else has done it, such as the deployment that a replica set belongs to.
      await persist(async () => {
        if ((await read()) === 0 && replicas > 0) await scale(replicas);
      }).catch((error: unknown) => {
        throw new Error(`"${name}" was scaled to 0 and not back to ${replicas}: ${messageOf(error)}`, {
          cause: error,
        });
      });
    }
  }

  async #recreatePod(place: Place, name: string, pod: V1Pod): Promise<void> {
    const { client, namespace } = place;
    const path = this.paths.objectOf('pods', namespace, name);
    const uid = pod.metadata?.uid;
    await client.request(path, { method: 'DELETE', body: { preconditions: { uid } } });
    const isGone = await this.#waitFor(gracePeriodOf(pod.spec), () => isAbsent(place, path, uid));
    if (!isGone) throw notDeleted(`pod "${name}"`, namespace);
    await this.#create('pods', place, {
      ...pod,
      metadata: withoutServerFields(pod.metadata),
      status: undefined,
    });
  }

  async #recreateJob(place: Place, name: string): Promise<void> {
    const { client, namespace } = place;
    const path = this.paths.objectOf('jobs', namespace, name);
    const job = await client.request<V1Job>(path);
    const uid = job.metadata?.uid;
    const options = { propagationPolicy: 'Background', preconditions: { uid } };
    await client.request(path, { method: 'DELETE', body: options });
    const grace = gracePeriodOf(job.spec?.template.spec);
    if (!(await this.#waitFor(grace, () => isAbsent(place, path, uid)))) {
      throw notDeleted(`job "${name}"`, namespace);
    }
    const labelSelector = `job-name=${name}`;
    const pods = this.paths.listOf('pods', namespace);
    const areGone = await this.#waitFor(grace, async () => {
      const { items } = await client.request<V1PodList>(pods, { query: { labelSelector } });
      return items.length === 0;
    });
    if (!areGone) {
      throw new Error(
        `not all pods with selector "${labelSelector}" in namespace "${namespace}" were deleted within the expected timeframe`,
      );
    }
    await this.#create('jobs', place, toNewJob(job));
  }

  async #create(
    resource: KubernetesResourceName,
    { client, namespace }: Place,
    body: unknown,
  ): Promise<void> {
    const path = this.paths.listOf(resource, namespace);
    await persist(async () => {
      try {
        await client.request(path, { method: 'POST', body });
      } catch (error: unknown) {
        // An attempt before has done it, though its answer was lost.
        if (!(error instanceof ClusterError) || error.reason !== 'AlreadyExists') throw error;
      }
    });
  }

  /** Whether it came true, within the time that a pod has to end and another minute. */
  async #waitFor(gracePeriod: number, isTrue: () => Promise<boolean>): Promise<boolean> {
    const end = Date.now() + gracePeriod * 1000 + DELETION_TIMEOUT;
    while (Date.now() < end) {
      if (await persist(isTrue)) return true;
      await sleep(this.pauses.deletionInterval);
    }
    return false;
  }

  /** Ends at once when the application does. */
  async #pause(time: number): Promise<void> {
    await sleep(time, undefined, { signal: this.#end.signal }).catch(() => {});
  }
}

/** One of the same name that has come in its place isn't it. */
async function isAbsent({ client }: Place, path: string, uid: string | undefined): Promise<boolean> {
  try {
    const { metadata } = await client.request<{ metadata?: V1ObjectMeta }>(path);
    return metadata?.uid !== uid;
  } catch (error: unknown) {
    if (error instanceof ClusterError && error.status === 404) return true;
    throw error;
  }
}

function gracePeriodOf(spec: V1Pod['spec']): number {
  return spec?.terminationGracePeriodSeconds ?? DEFAULT_GRACE_PERIOD;
}

function notDeleted(what: string, namespace: string): Error {
  return new Error(`${what} in namespace "${namespace}" was not deleted within the expected timeframe`);
}

function withoutServerFields(metadata: V1ObjectMeta = {}): V1ObjectMeta {
  const { resourceVersion, uid, selfLink, creationTimestamp, managedFields, ...own } = metadata;
  return own;
}

/** A job that chose its pods itself goes on doing so; for others the cluster gives new marks. */
function toNewJob({ metadata, spec, status, ...job }: V1Job): V1Job {
  const { ownerReferences, ...own } = withoutServerFields(metadata);
  if (!spec || spec.manualSelector) return { ...job, metadata: own, spec };
  const { selector, template, ...rest } = spec;
  return {
    ...job,
    metadata: { ...own, labels: withoutJobLabels(own.labels) },
    spec: {
      ...rest,
      template: {
        ...template,
        metadata: { ...template.metadata, labels: withoutJobLabels(template.metadata?.labels) },
      },
    },
  };
}

function withoutJobLabels(labels: Record<string, string> = {}): Record<string, string> {
  return Object.fromEntries(Object.entries(labels).filter(([name]) => !JOB_LABELS.includes(name)));
}
