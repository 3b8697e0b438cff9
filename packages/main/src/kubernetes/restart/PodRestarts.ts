import { setTimeout as sleep } from 'node:timers/promises';
import type {
  KubernetesObject,
  V1Job,
  V1ObjectMeta,
  V1OwnerReference,
  V1Pod,
  V1PodList,
} from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { raceWithTimeout } from '../../async/raceWithTimeout.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';
import { describeFailure } from '../client/describeFailure.ts';
import type { CurrentContext, Place } from '../kubeconfig/CurrentContext.ts';
import { deleteObject } from '../resources/deleteObject.ts';
import { ReplacedError } from '../resources/ReplacedError.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import { persist } from './persist.ts';
import type { RemovedObject, RemovedObjects } from './RemovedObjects.ts';
import { toNewJob, toNewPod } from './successors.ts';

/** Beyond the time that a pod is given to end by itself. */
const DELETION_TIMEOUT = 60_000;
const DELETION_INTERVAL = 1000;
const DEFAULT_GRACE_PERIOD = 30;

/** So long the application's end waits for pods to end by themselves. What takes longer goes on with the next start. */
const LONGEST_END = 40_000;

/** Controllers that create a pod in the place of each that is gone. */
const REPLACING = ['Deployment', 'ReplicaSet', 'StatefulSet'];

type ShownPod = [name: string, scope: KubernetesScope, uid: string];

/**
 * Restarts pods, which Kubernetes itself can't do: what controls them replaces them, or they are created anew. Whatever is taken
 * away for that is brought back, if need be when the application starts the next time.
 */
export class PodRestarts {
  readonly #running = new Map<string, Promise<void>>();
  /** Those that wait for something which takes longer than it should. */
  readonly #late = new WeakSet<Promise<void>>();

  constructor(
    private readonly current: CurrentContext,
    private readonly paths: ResourcePaths,
    private readonly telemetry: UsageTracker,
    private readonly removed: RemovedObjects,
    private readonly deletionInterval = DELETION_INTERVAL,
    private readonly deletionTimeout = DELETION_TIMEOUT,
  ) {}

  async restartPod(...shown: ShownPod): Promise<void> {
    try {
      await this.#restart(...shown);
      this.telemetry.track('kubernetesRestartPod');
    } catch (error: unknown) {
      this.telemetry.track('kubernetesRestartPod', { error: describeFailure(error) });
      throw error;
    }
  }

  /** With a pod, all others go that the same controller has. */
  async countRestartedPods(...shown: ShownPod): Promise<number> {
    const { client, namespace, pod } = await this.#read(...shown);
    const controller = findController(pod);
    // One that is going takes no others with it, unless the whole job is created anew.
    const restarted = pod.metadata?.deletionTimestamp ? ['Job'] : [...REPLACING, 'Job'];
    if (!controller || !restarted.includes(controller.kind)) return 1;
    return (await this.#listPods(client, namespace, controller)).length;
  }

  /** Brings back what the application had taken away when it was killed. */
  async resume(findClient: (contextName: string) => ClusterClient): Promise<void> {
    const resume = async (object: RemovedObject): Promise<void> => {
      const client = findClient(object.contextName);
      if (client.address !== object.server) throw new Error(`The context leads to ${client.address} now.`);
      const present = (await persist(() => this.#find(client, object)))?.metadata;
      const isGoing = present?.uid === object.uid && present.deletionTimestamp;
      // Nothing had been taken away yet, or somebody else has brought it back.
      if (present && !isGoing) await this.removed.delete(object);
      else await this.#bringBack(client, object);
    };
    for (const object of await this.removed.list()) {
      resume(object).catch((error: unknown) => {
        console.error(`Unable to create "${object.name}" again in ${object.contextName}`, error);
      });
    }
  }

  /** Waits until everything is back, but not long: the next start goes on with the rest. */
  async asyncDispose(): Promise<void> {
    const all = Promise.allSettled([...this.#running.values()].filter(each => !this.#late.has(each)));
    await raceWithTimeout(all, LONGEST_END, 'Bringing back the pods that were being restarted');
  }

  async #read(name: string, scope: KubernetesScope, uid: string): Promise<Place & { pod: V1Pod }> {
    const place = this.current.find(scope);
    const pod = await place.client.request<V1Pod>(this.paths.objectOf('pods', place.namespace, name));
    if (pod.metadata?.uid !== uid) throw new ReplacedError('Pod', name);
    return { ...place, pod };
  }

  async #restart(...shown: ShownPod): Promise<void> {
    const [name, scope] = shown;
    const { client, namespace, pod } = await this.#read(...shown);
    const controller = findController(pod);
    const { kind, name: target } = controller ?? { kind: 'Pod', name };
    const restart = this.#once(`${client.address}/${namespace}/${kind}/${target}`, async () => {
      if (!controller) return this.#restartManuallyCreatedPod(client, scope, pod);
      if (kind === 'Job') return this.#restartJob(client, scope, target);
      if (!REPLACING.includes(kind)) {
        throw new Error(`unable to restart controlled pod: "${name}" belongs to a ${kind}`);
      }
      // One that is going gets its successor anyway.
      if (!pod.metadata?.deletionTimestamp) await this.#replacePods(client, namespace, controller);
    });
    const time =
      (pod.spec?.terminationGracePeriodSeconds ?? DEFAULT_GRACE_PERIOD) * 1000 + this.deletionTimeout;
    const end = new AbortController();
    const isLate = sleep(time, true, { signal: end.signal }).catch(() => false);
    if (await Promise.race([restart, isLate]).finally(() => end.abort())) {
      this.#late.add(restart);
      restart.catch((error: unknown) => console.error(`Unable to create "${target}" again`, error));
      throw new Error(
        `${kind.toLowerCase()} "${target}" in namespace "${namespace}" was not deleted within the expected timeframe. It is created again as soon as the former one is gone.`,
      );
    }
  }

  /** Who wants the same while it goes on gets the same result: a second one would find things half taken away. */
  #once(what: string, restart: () => Promise<void>): Promise<void> {
    const running = this.#running.get(what) ?? restart().finally(() => this.#running.delete(what));
    this.#running.set(what, running);
    return running;
  }

  /** Takes all pods of a controller away. It still wants as many, whatever happens meanwhile. */
  async #replacePods(client: ClusterClient, namespace: string, controller: V1OwnerReference): Promise<void> {
    for (const { name = '', uid = '' } of await this.#listPods(client, namespace, controller)) {
      await deleteObject(client, this.paths.objectOf('pods', namespace, name), uid);
    }
  }

  /** Without those that are going already, as after another restart. */
  async #listPods(
    client: ClusterClient,
    namespace: string,
    { uid }: V1OwnerReference,
  ): Promise<V1ObjectMeta[]> {
    const pods: V1ObjectMeta[] = [];
    for await (const { items } of client.list<V1Pod>(this.paths.listOf('pods', namespace))) {
      for (const { metadata } of items) {
        if (!metadata || metadata.deletionTimestamp) continue;
        if (metadata.ownerReferences?.some(owner => owner.uid === uid)) pods.push(metadata);
      }
    }
    return pods;
  }

  async #restartManuallyCreatedPod(client: ClusterClient, scope: KubernetesScope, pod: V1Pod): Promise<void> {
    const { name = '', uid = '' } = pod.metadata ?? {};
    await this.#recreate(client, { ...scope, resource: 'pods', name, uid, successor: toNewPod(pod) });
  }

  async #restartJob(client: ClusterClient, scope: KubernetesScope, name: string): Promise<void> {
    const job = await client.request<V1Job>(this.paths.objectOf('jobs', scope.namespace, name));
    const { uid = '' } = job.metadata ?? {};
    await this.#recreate(client, { ...scope, resource: 'jobs', name, uid, successor: toNewJob(job) });
  }

  async #recreate(client: ClusterClient, object: Omit<RemovedObject, 'server'>): Promise<void> {
    const { resource, namespace, name, uid } = object;
    await checkCreation(client, this.paths.listOf(resource, namespace), object.successor);
    const removed = { ...object, server: client.address };
    await this.removed.add(removed);
    try {
      await persist(() => deleteObject(client, this.paths.objectOf(resource, namespace, name), uid));
    } catch (error: unknown) {
      // After a refusal it is still there.
      if (error instanceof ClusterError && error.status) await this.removed.delete(removed);
      throw error;
    }
    await this.#bringBack(client, removed);
  }

  /** Creates it anew as soon as there is room for it. */
  async #bringBack(client: ClusterClient, removed: RemovedObject): Promise<void> {
    const { resource, namespace, name, successor } = removed;
    await this.#waitFor(async () => (await this.#find(client, removed))?.metadata?.uid !== removed.uid);
    if (resource === 'jobs') {
      await this.#waitFor(async () => {
        const query = { labelSelector: `job-name=${name}` };
        const { items } = await client.request<V1PodList>(this.paths.listOf('pods', namespace), { query });
        return items.length === 0;
      });
    }
    await persist(async () => {
      try {
        const path = this.paths.listOf(resource, namespace);
        await client.request(path, { method: 'POST', body: successor });
      } catch (error: unknown) {
        // An attempt before has done it, though its answer was lost.
        if (!(error instanceof ClusterError) || error.reason !== 'AlreadyExists') throw error;
      }
    });
    await this.removed.delete(removed);
  }

  /** It can be another one of the same name. */
  #find(
    client: ClusterClient,
    { resource, namespace, name }: RemovedObject,
  ): Promise<KubernetesObject | undefined> {
    return client.find(this.paths.objectOf(resource, namespace, name));
  }

  /** However long that takes: what is gone by then would be gone for good. */
  async #waitFor(isTrue: () => Promise<boolean>): Promise<void> {
    while (!(await persist(isTrue))) await sleep(this.deletionInterval);
  }
}

/** Fails when the cluster would not take the object: what it won't have back must not be taken away. */
async function checkCreation(client: ClusterClient, path: string, object: KubernetesObject): Promise<void> {
  try {
    await client.request(path, { method: 'POST', query: { dryRun: 'All' }, body: object });
  } catch (error: unknown) {
    const isKnown = error instanceof ClusterError && error.reason === 'AlreadyExists';
    // The former one still has its name, and its part of the quota. And not everything that has a say can be asked beforehand.
    if (!isKnown && !/exceeded quota|does not support dry run/.test(messageOf(error))) throw error;
  }
}

const findController = ({ metadata }: V1Pod): V1OwnerReference | undefined =>
  metadata?.ownerReferences?.find(owner => owner.controller);
