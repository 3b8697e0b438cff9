/*
 * Plays the controllers and the node of a small cluster with timers. A change to any object
 * schedules one pass, which goes from deployments to replica sets and stateful sets, then to jobs,
 * and last to pods that haven't started. Each started pod follows its own chain of delayed steps,
 * chosen by its image names and the kind of its owner, and the statuses written there bring
 * further passes. The objects live in the test cluster; the class itself keeps timers and a flag,
 * and runs until it is disposed of.
 */
import { createHash } from 'node:crypto';
import type { ClusterObject, WrittenObject } from './ClusterObjects.ts';
import type { TestCluster } from './TestCluster.ts';

/** How long each step in the life of a pod takes. */
const STEP = 300;

/**
 * The fields of a pod template that are read here. Others in the spec still reach the pods, since
 * the spec is handed on whole.
 */
interface Template {
  metadata?: { labels?: Record<string, string> };
  spec: { containers: Container[] };
}

interface Container {
  name: string;
  image?: string;
}

/**
 * Does for a small cluster what controllers and machines do: workloads get their pods, and these run, with a line in their log
 * now and then. An image with `missing` in its name can't be pulled; one with `broken` ends again and again.
 */
export class ClusterControllers {
  readonly #cluster: TestCluster;
  readonly #stop: () => void;
  /**
   * Timers that haven't fired yet; each takes itself out when it fires, so dispose clears just the
   * pending ones.
   */
  readonly #timers = new Set<NodeJS.Timeout>();
  /**
   * True from the first change until the pass it scheduled has finished, which folds a group of
   * changes into one pass.
   */
  #isWaiting = false;

  constructor(cluster: TestCluster) {
    this.#cluster = cluster;
    this.#stop = cluster.objects.onChange(() => this.#reconcileSoon());
    // Objects that were there before the listener would otherwise wait for the next change.
    this.#reconcileSoon();
  }

  dispose(): void {
    // Unsubscribing comes first, so that no later change sets a new timer.
    this.#stop();
    for (const timer of this.#timers) clearTimeout(timer);
  }

  #later(milliseconds: number, action: () => void): void {
    const timer = setTimeout(() => {
      this.#timers.delete(timer);
      action();
    }, milliseconds);
    this.#timers.add(timer);
  }

  /** Changes come in groups, and each of these steps causes some. */
  #reconcileSoon(): void {
    if (this.#isWaiting) return;
    this.#isWaiting = true;
    // The flag falls only at the end, so changes announced during a pass schedule no other. That
    // makes the order matter: replica sets from the first loop are there for the second to fill,
    // and the new pods are there for the last to start.
    this.#later(20, () => {
      for (const deployment of this.#cluster.list('deployments')) this.#rollOut(deployment);
      for (const owner of [...this.#cluster.list('replicasets'), ...this.#cluster.list('statefulsets')]) {
        this.#fill(owner);
      }
      for (const job of this.#cluster.list('jobs')) this.#work(job);
      // A pod without a start time hasn't been taken up yet. #run writes one before its first
      // delay, so the next pass leaves the pod alone.
      for (const pod of this.#cluster.list('pods')) if (!pod.status?.startTime) this.#run(pod);
      this.#isWaiting = false;
    });
  }

  /** Has one ReplicaSet for the template of the moment, and takes the pods of all others away. */
  #rollOut(deployment: ClusterObject): void {
    const { name, namespace } = deployment.metadata;
    const template = templateOf(deployment);
    // The same template gives the same nine hex digits, so going back to a former template finds
    // its old replica set again, while an edit leads to a new name.
    const hash = createHash('sha256').update(JSON.stringify(template)).digest('hex').slice(0, 9);
    const owned = this.#cluster.list('replicasets', namespace).filter(set => isOwnedBy(set, deployment));
    const replicas = Number(deployment.spec?.replicas ?? 1);
    const current = owned.find(set => set.metadata.name === `${name}-${hash}`);
    if (!current) {
      const labels = { ...template.metadata?.labels, 'pod-template-hash': hash };
      const spec = {
        replicas,
        selector: { matchLabels: labels },
        template: { ...template, metadata: { labels } },
      };
      this.#create(deployment, {
        apiVersion: 'apps/v1',
        kind: 'ReplicaSet',
        metadata: { name: `${name}-${hash}`, labels },
        spec,
      });
    }
    // `owned` was read before a new set was created. After an edit of the template with 3
    // replicas, `current` is undefined, so the sets in this loop go to 0 while the new one already
    // asks for 3.
    for (const set of owned) {
      const wanted = set === current ? replicas : 0;
      if (set.spec?.replicas !== wanted) {
        this.#cluster.put({ ...set, spec: { ...set.spec, replicas: wanted } });
      }
    }
    // A set created just now isn't in `current`, so its deployment starts with 0 ready and is
    // unavailable unless it wants 0 replicas.
    const ready = Number(current?.status?.readyReplicas ?? 0);
    const isAvailable = ready >= replicas;
    this.#setStatus(deployment, {
      ...{ replicas, readyReplicas: ready, availableReplicas: ready, updatedReplicas: ready },
      conditions: [
        {
          type: 'Available',
          status: isAvailable ? 'True' : 'False',
          reason: `MinimumReplicas${isAvailable ? 'A' : 'Una'}vailable`,
        },
        { type: 'Progressing', status: 'True', reason: 'NewReplicaSetAvailable' },
      ],
    });
  }

  /**
   * Brings the pods of a ReplicaSet or StatefulSet to the wanted number. The first gets as many as
   * it lacks, under generated names; the second has each number from 0 tried, and names in use are
   * passed over. With 3 replicas and 1 staying pod, that is 2 new pods for the first, and a look
   * at numbers 0, 1 and 2 for the second.
   */
  #fill(owner: ClusterObject): void {
    const { name, namespace } = owner.metadata;
    const replicas = Number(owner.spec?.replicas ?? 1);
    const pods = this.#cluster.list('pods', namespace).filter(pod => isOwnedBy(pod, owner));
    // Pods on their way out don't count, so a ReplicaSet replaces them without waiting for their
    // end.
    const staying = pods.filter(pod => !pod.metadata.deletionTimestamp);
    const isNumbered = owner.kind === 'StatefulSet';
    for (const pod of staying.slice(replicas)) this.#cluster.remove('pods', pod.metadata.name, namespace, 30);
    for (let number = 0; number < replicas - (isNumbered ? 0 : staying.length); number++) {
      // With a generated name, `metadata.name` is undefined; the check below then matches no pod
      // and lets the creation through.
      const metadata = isNumbered ? { name: `${name}-${number}` } : { generateName: `${name}-` };
      // A pod that is still going keeps its name until it is gone.
      if (!pods.some(pod => pod.metadata.name === metadata.name)) this.#createPod(owner, metadata);
    }
    const ready = staying.filter(isReady).length;
    this.#setStatus(owner, { replicas: staying.length, readyReplicas: ready, availableReplicas: ready });
  }

  /**
   * Gives a job one pod and reports it active until that pod has succeeded. A completed job is
   * left alone, so it gets no new pod when its old one is deleted.
   */
  #work(job: ClusterObject): void {
    const { name, namespace } = job.metadata;
    if (job.status?.completionTime) return;
    const pod = this.#cluster.list('pods', namespace).find(candidate => isOwnedBy(candidate, job));
    if (!pod) this.#createPod(job, { generateName: `${name}-` }, { 'job-name': name });
    // Taken over from the first pass, so that the start doesn't move while the job is active.
    const startTime = job.status?.startTime ?? now();
    if (pod?.status?.phase !== 'Succeeded') {
      this.#setStatus(job, { startTime, active: 1 });
      return;
    }
    const conditions = [{ type: 'Complete', status: 'True' }];
    this.#setStatus(job, { startTime, completionTime: now(), succeeded: 1, conditions });
  }

  #createPod(owner: ClusterObject, metadata: object, labels?: Record<string, string>): void {
    const template = templateOf(owner);
    // Labels passed in win over those of the template.
    const all = { ...template.metadata?.labels, ...labels };
    const pod = {
      apiVersion: 'v1',
      kind: 'Pod',
      metadata: { ...metadata, labels: all },
      spec: template.spec,
    };
    this.#create(owner, { ...pod, status: { phase: 'Pending' } });
  }

  /**
   * Puts the object into the owner's namespace with a reference to the owner. The uid in it is
   * what isOwnedBy compares, so without it the next pass would take the pod for missing and make
   * another.
   */
  #create<Written extends WrittenObject>(owner: ClusterObject, object: Written): void {
    const { apiVersion, kind, metadata } = owner;
    const ownerReferences = [{ apiVersion, kind, name: metadata.name, uid: metadata.uid, controller: true }];
    this.#cluster.put({
      ...object,
      metadata: { ...object.metadata, namespace: metadata.namespace, ownerReferences },
    });
  }

  /**
   * Takes a pod from Pending through its life. An image with `missing` stays there, one with
   * `broken` enters the restart loop, the pod of a job succeeds after another 1500 ms, and the
   * rest print lines. Each status is written whole, so startTime and the common fields are carried
   * along from step to step.
   */
  #run(pod: ClusterObject): void {
    const containers = containersOf(pod);
    // Makes one status for each container; ready and started are true just when the state has a
    // `running` field.
    const describe = (state: (image: string) => object, restartCount = 0) =>
      containers.map(({ name, image = '' }) => {
        const isRunning = 'running' in state(image);
        return { name, image, restartCount, ready: isRunning, started: isRunning, state: state(image) };
      });
    const startTime = now();
    const creating = describe(() => ({ waiting: { reason: 'ContainerCreating' } }));
    this.#setStatus(pod, { phase: 'Pending', startTime, containerStatuses: creating });
    this.#tell(
      pod,
      'Scheduled',
      `Successfully assigned ${pod.metadata.namespace}/${pod.metadata.name} to node-1`,
    );
    // Joined for the whole pod, so one bad image decides what happens to all its containers.
    const images = containers.map(({ image = '' }) => image).join(' ');
    const isJob = pod.metadata.ownerReferences?.[0]?.kind === 'Job';

    this.#whileThere(pod, STEP, () => {
      if (images.includes('missing')) {
        const waiting = { reason: 'ImagePullBackOff', message: `Back-off pulling image "${images}"` };
        this.#setStatus(pod, {
          phase: 'Pending',
          startTime,
          containerStatuses: describe(() => ({ waiting })),
        });
        return this.#tell(pod, 'Failed', `Failed to pull image "${images}": not found`, 'Warning');
      }
      // Two hex digits give 0 to 255: a uid that starts with 1f leads to 10.1.0.31. Two pods can
      // have the same address.
      const address = Number.parseInt(pod.metadata.uid.slice(0, 2), 16);
      const running = { running: { startedAt: now() } };
      const status = { phase: 'Running', startTime, podIP: `10.1.0.${address}`, hostIP: '192.168.0.2' };
      const conditions = ['Initialized', 'Ready', 'ContainersReady', 'PodScheduled'].map(type => ({
        type,
        status: 'True',
      }));
      this.#setStatus(pod, { ...status, conditions, containerStatuses: describe(() => running) });
      this.#tell(pod, 'Started', `Started container ${containers[0]?.name}`);
      if (images.includes('broken')) {
        this.#fail(pod, status, count =>
          describe(() => ({ waiting: { reason: 'CrashLoopBackOff' } }), count),
        );
      } else if (isJob) {
        this.#whileThere(pod, 5 * STEP, () => {
          const terminated = { exitCode: 0, reason: 'Completed', startedAt: startTime, finishedAt: now() };
          this.#setStatus(pod, {
            ...status,
            phase: 'Succeeded',
            containerStatuses: describe(() => ({ terminated })),
          });
        });
      }
      // Whoever hears that it runs can delete it at once.
      else {
        this.#whileThere(pod, 0, () => this.#print(pod, 1));
      }
    });
  }

  /**
   * Schedules itself again every 3 seconds with one more restart, as long as the pod is there. The
   * phase stays Running because `status` is passed through, but the waiting containers make the
   * pod not ready.
   */
  #fail(pod: ClusterObject, status: object, describe: (restarts: number) => object[], restarts = 1): void {
    this.#whileThere(pod, 10 * STEP, () => {
      this.#setStatus(pod, { ...status, containerStatuses: describe(restarts) });
      for (const { name: container } of containersOf(pod)) {
        this.#cluster.log(pod.metadata.name, 'Error: the source is not there', {
          namespace: pod.metadata.namespace,
          container,
        });
      }
      this.#tell(pod, 'BackOff', 'Back-off restarting failed container', 'Warning');
      this.#fail(pod, status, describe, restarts + 1);
    });
  }

  #print(pod: ClusterObject, line: number): void {
    const { name, namespace } = pod.metadata;
    for (const { name: container } of containersOf(pod)) {
      this.#cluster.log(name, `${container} has answered request ${line}`, { namespace, container });
    }
    // The chain ends by itself once the pod is gone, as #whileThere then drops the action.
    this.#whileThere(pod, 10 * STEP, () => this.#print(pod, line + 1));
  }

  /**
   * Looks for the uid when the time is up, not for the name: a StatefulSet gives a new pod the
   * name of the old one, and the old one's steps must not touch it. A pod marked as going still
   * counts while it is listed.
   */
  #whileThere({ metadata }: ClusterObject, milliseconds: number, action: () => void): void {
    this.#later(milliseconds, () => {
      const pods = this.#cluster.list('pods', metadata.namespace);
      if (pods.some(({ metadata: { uid } }) => uid === metadata.uid)) action();
    });
  }

  /**
   * The event's name is made from the object's name, its uid and the reason, so a repeated reason
   * updates one event: the third BackOff of a pod keeps firstTimestamp and has a count of 3.
   */
  #tell(object: ClusterObject, reason: string, message: string, type = 'Normal'): void {
    const { name, namespace, uid } = object.metadata;
    const involvedObject = { apiVersion: object.apiVersion, kind: object.kind, name, namespace, uid };
    const metadata = { name: `${name}.${uid.slice(0, 8)}.${reason.toLowerCase()}`, namespace };
    const former = this.#cluster
      .list('events', namespace)
      .find(event => event.metadata.name === metadata.name);
    const times = {
      firstTimestamp: former?.firstTimestamp ?? now(),
      lastTimestamp: now(),
      count: Number(former?.count ?? 0) + 1,
    };
    const source = { component: 'kubelet' };
    this.#cluster.put({
      apiVersion: 'v1',
      kind: 'Event',
      metadata,
      involvedObject,
      type,
      reason,
      message,
      source,
      ...times,
    });
  }

  /**
   * Reads the object anew, because callers hold one from before a delay. The status is replaced,
   * not merged, so a field left out is gone.
   */
  #setStatus({ apiVersion, kind, metadata }: ClusterObject, status: Record<string, unknown>): void {
    // Enough for the kinds handled here: ReplicaSet becomes replicasets.
    const plural = `${kind.toLowerCase()}s`;
    const current = this.#cluster.get(plural, metadata.name, metadata.namespace);
    this.#cluster.put({ ...current, apiVersion, kind, status });
  }
}

const templateOf = ({ spec }: ClusterObject): Template => spec?.template as Template;

const containersOf = ({ spec }: ClusterObject): Container[] =>
  (spec?.containers as Container[] | undefined) ?? [];

const isOwnedBy = ({ metadata }: ClusterObject, owner: ClusterObject): boolean =>
  metadata.ownerReferences?.some(({ uid }) => uid === owner.metadata.uid) ?? false;

/**
 * False for a pod without container statuses, but true for an empty list of them.
 */
const isReady = ({ status }: ClusterObject): boolean =>
  (status?.containerStatuses as { ready: boolean }[] | undefined)?.every(({ ready }) => ready) ?? false;

/**
 * Cuts the fraction: 12:00:00.123Z becomes 12:00:00Z.
 */
const now = (): string => new Date().toISOString().replace(/\.\d+/, '');
