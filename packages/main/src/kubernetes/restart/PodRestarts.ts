import { setTimeout as sleep } from 'node:timers/promises';
import type {
  KubernetesObject,
  V1Job,
  V1ObjectMeta,
  V1OwnerReference,
  V1Pod,
  V1PodList,
} from '@kubernetes/client-node';
import { ProgressLocation } from '@velkor-desktop/api/constants';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { TooLargeError } from '@velkor-desktop/system/SizeLimit';
import { raceWithTimeout } from '../../async/raceWithTimeout.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { createAbortController } from '../../tasks/createAbortController.ts';
import type { ProgressService } from '../../tasks/ProgressService.ts';
import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';
import { describeFailure } from '../client/describeFailure.ts';
import type { CurrentContext, Place } from '../kubeconfig/CurrentContext.ts';
import { deleteObject } from '../resources/deleteObject.ts';
import { ReplacedError } from '../resources/ReplacedError.ts';
import type { ResourcePaths } from '../resources/ResourcePaths.ts';
import type { RemovedObject, RemovedObjects } from './RemovedObjects.ts';
import { toNewJob, toNewPod } from './successors.ts';

/** Beyond the time that a pod is given to end by itself. */
const DELETION_TIMEOUT = 60_000;
const DELETION_INTERVAL = 1000;
const DEFAULT_GRACE_PERIOD = 30;

/** A cluster can refuse for a moment, as while its quota still counts what has just gone. With the last pause it goes on. */
const PAUSES = [1000, 2000, 4000, 60_000];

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
  readonly #end = new AbortController();

  constructor(
    private readonly current: CurrentContext,
    private readonly findClient: (contextName: string) => ClusterClient,
    private readonly paths: ResourcePaths,
    private readonly telemetry: UsageTracker,
    private readonly removed: RemovedObjects,
    private readonly progress: Pick<ProgressService, 'withProgress'>,
    private readonly deletionInterval = DELETION_INTERVAL,
    private readonly deletionTimeout = DELETION_TIMEOUT,
    private readonly pauses: readonly number[] = PAUSES,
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
  async resume(): Promise<void> {
    for (const object of await this.removed.list()) {
      this.#bringBack(object).catch((error: unknown) => {
        console.error(`Unable to create "${object.name}" again in ${object.contextName}`, error);
      });
    }
  }

  /** Waits for pods that are ending, but not long, nor for what the cluster refuses: the next start goes on with the rest. */
  async asyncDispose(): Promise<void> {
    this.#end.abort();
    const all = Promise.allSettled([...this.#running.values()].filter(each => !this.#late.has(each)));
    await raceWithTimeout(all, LONGEST_END, 'Bringing back the pods that were being restarted');
  }

  async #read(name: string, scope: KubernetesScope, uid: string): Promise<Place & { pod: V1Pod }> {
    const place = this.current.forUser(scope);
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
    let failure: unknown;
    try {
      await deleteObject(client, this.paths.objectOf(resource, namespace, name), uid);
    } catch (error: unknown) {
      failure = error;
      // When only the answer was lost, it can still be on its way.
      await sleep(this.deletionInterval);
    }
    if (!(await this.#bringBack(removed))) throw failure;
  }

  /**
   * Creates it anew, and answers whether the former one had been taken away at all. Fails when the cluster refuses that for more
   * than a moment, and goes on trying.
   */
  async #bringBack(removed: RemovedObject): Promise<boolean> {
    let failure: unknown;
    for (const pause of this.pauses.slice(0, -1)) {
      try {
        return await this.#create(removed);
      } catch (error: unknown) {
        if (error instanceof TooLargeError) throw error;
        failure = error;
      }
      await sleep(pause, undefined, { signal: this.#end.signal });
    }
    this.#insist(removed, failure).catch((error: unknown) => {
      console.error(`Unable to create "${removed.name}" again`, error);
    });
    throw new Error(
      `${messageOf(failure)}\nIt is created again as soon as the cluster takes it. The tasks show how that goes.`,
    );
  }

  /** Shows why it isn't back, until it is or the user gives it up. */
  async #insist(removed: RemovedObject, reason: unknown): Promise<void> {
    const title = `Creating "${removed.name}" again`;
    const options = { location: ProgressLocation.TASK_WIDGET, title, cancellable: true };
    await this.progress.withProgress(options, async (progress, token) => {
      const signal = AbortSignal.any([createAbortController(token).signal, this.#end.signal]);
      let failure = reason;
      while (failure && !signal.aborted) {
        progress.report({ message: `${title}: ${messageOf(failure)}` });
        try {
          await sleep(this.pauses.at(-1), undefined, { signal });
          await this.#create(removed, signal);
          failure = undefined;
        } catch (error: unknown) {
          if (error instanceof TooLargeError) throw error;
          failure = error;
        }
      }
      progress.report({ message: title });
      if (token.isCancellationRequested) await this.removed.delete(removed);
    });
  }

  /** Waits until there is room for it. Answers with false when the former one was never taken away. */
  async #create(removed: RemovedObject, signal?: AbortSignal): Promise<boolean> {
    const { contextName, server, resource, namespace, name, uid, successor } = removed;
    const client = this.findClient(contextName);
    if (client.address !== server) throw new Error(`The context leads to ${client.address} now.`);
    const path = this.paths.objectOf(resource, namespace, name);
    for (;;) {
      const present = (await client.find<KubernetesObject>(path))?.metadata;
      const isGoing = present?.uid === uid && present.deletionTimestamp;
      if (present && !isGoing) {
        await this.removed.delete(removed);
        // Or somebody else has brought it back.
        return present.uid !== uid;
      }
      if (!present && !(resource === 'jobs' && (await this.#hasPods(client, removed)))) break;
      await sleep(this.deletionInterval, undefined, { signal });
    }
    try {
      await client.request(this.paths.listOf(resource, namespace), { method: 'POST', body: successor });
    } catch (error: unknown) {
      const isNamespaceGone = /^namespaces .* not found$/.test(messageOf(error));
      if (!isNamespaceGone) throw error;
    }
    await this.removed.delete(removed);
    return true;
  }

  /** Those of a former job of the same name may stay. */
  async #hasPods(client: ClusterClient, { namespace, name, uid }: RemovedObject): Promise<boolean> {
    const query = { labelSelector: `job-name=${name}` };
    const { items } = await client.request<V1PodList>(this.paths.listOf('pods', namespace), { query });
    return items.some(({ metadata }) => metadata?.ownerReferences?.some(owner => owner.uid === uid));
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
