/*
 * Keeps Kubernetes objects in memory, by kind and then by namespace and name, with an API server's
 * rules for conflicts, generations, grace periods, finalizers and owners. Each stored write or
 * removal takes the next number from one version counter, joins the history of changes and reaches
 * the listeners before the call returns. Watchers catch up through changesSince until expire
 * empties that history. Some deletions end later on a timer, which dispose cancels.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import type { V1DeleteOptions } from '@kubernetes/client-node';
import { ClusterFailure } from './ClusterFailure.ts';
import { apiVersionOf, type ResourceKind } from './ResourceKind.ts';

/** An object as it goes over the wire; it is never changed, but replaced. */
export interface ClusterObject {
  apiVersion: string;
  kind: string;
  metadata: ObjectMetadata;
  spec?: { [field: string]: unknown };
  status?: { [field: string]: unknown };
  [field: string]: unknown;
}

export interface ObjectMetadata {
  name: string;
  namespace?: string;
  uid: string;
  /**
   * Digits from the counter that all kinds share; changesSince turns them back into a number to
   * compare.
   */
  resourceVersion: string;
  creationTimestamp: string;
  /**
   * Goes up when the spec changes, not for status or metadata alone.
   */
  generation?: number;
  labels?: Record<string, string>;
  annotations?: Record<string, string>;
  ownerReferences?: { apiVersion: string; kind: string; name: string; uid: string; controller?: boolean }[];
  finalizers?: string[];
  /**
   * The moment the grace period ends, not the one of the request. Its presence marks the object as
   * going.
   */
  deletionTimestamp?: string;
  deletionGracePeriodSeconds?: number;
}

/** An object as somebody writes it: also one of the client library's, which have dates where the wire has texts. */
export interface WrittenObject {
  apiVersion?: string;
  kind?: string;
  metadata?: WrittenMetadata;
}

/**
 * Dates are accepted because `copy` goes through JSON, which turns them into ISO texts.
 */
type WrittenMetadata = Partial<Omit<ObjectMetadata, 'creationTimestamp' | 'deletionTimestamp'>> & {
  generateName?: string;
  creationTimestamp?: string | Date;
  deletionTimestamp?: string | Date;
};

export interface ObjectChange {
  type: 'ADDED' | 'MODIFIED' | 'DELETED';
  kind: ResourceKind;
  object: ClusterObject;
  /** As it was before. */
  previous?: ClusterObject;
}

/** How long a pod's containers take to end, unless its grace period is shorter. */
const POD_END = 50;

/** What a cluster keeps: its objects, and what has changed among them. */
export class ClusterObjects {
  readonly #objects = new Map<ResourceKind, Map<string, ClusterObject>>();
  readonly #listeners = new Set<(change: ObjectChange) => void>();
  readonly #timers = new Set<NodeJS.Timeout>();
  #changes: ObjectChange[] = [];
  #version = 1;
  /**
   * The lowest version that changesSince still answers.
   */
  #oldestVersion = 1;

  get version(): number {
    return this.#version;
  }

  onChange(listener: (change: ObjectChange) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  dispose(): void {
    for (const timer of this.#timers) clearTimeout(timer);
    this.#listeners.clear();
  }

  /** Forgets the changes so far: who has seen an older version must list anew. */
  expire(): void {
    this.#changes = [];
    // Raising the version puts all those handed out before below the limit: from 7, both become 8,
    // and a request since 7 gets undefined.
    this.#oldestVersion = ++this.#version;
  }

  /** Nothing when the version has expired. */
  changesSince(version: number): ObjectChange[] | undefined {
    if (version < this.#oldestVersion) return;
    // Strictly greater, so whoever names the last version they have seen doesn't get that change
    // again.
    return this.#changes.filter(({ object }) => Number(object.metadata.resourceVersion) > version);
  }

  list(kind: ResourceKind, namespace?: string): ClusterObject[] {
    // Ordered by the text of the key, whatever the order of creation.
    const objects = [...(this.#objects.get(kind) ?? [])].sort(([a], [b]) => (a < b ? -1 : 1));
    return objects
      .map(([, object]) => object)
      .filter(object => namespace === undefined || object.metadata.namespace === namespace);
  }

  find(kind: ResourceKind, name: string, namespace?: string): ClusterObject | undefined {
    return this.#objects.get(kind)?.get(keyOf(name, namespace));
  }

  get(kind: ResourceKind, name: string, namespace?: string): ClusterObject {
    const object = this.find(kind, name, namespace);
    if (object) return object;
    // The group follows the plural if there is one, as in deployments.apps.
    const resource = kind.group ? `${kind.plural}.${kind.group}` : kind.plural;
    const details = { name, group: kind.group || undefined, kind: kind.plural };
    throw new ClusterFailure(404, 'NotFound', `${resource} "${name}" not found`, details);
  }

  /** Fails when an object has the name. */
  checkIsFree(kind: ResourceKind, name: string, namespace?: string): void {
    if (!this.find(kind, name, namespace)) return;
    const details = { name, group: kind.group || undefined, kind: kind.plural };
    throw new ClusterFailure(409, 'AlreadyExists', `${kind.plural} "${name}" already exists`, details);
  }

  create(kind: ResourceKind, object: WrittenObject, namespace?: string): ClusterObject {
    const { apiVersion: _, kind: __, metadata, ...fields } = copy(object);
    // A given name wins. Otherwise three random bytes give six hex digits, of which the first is
    // dropped: web- may become web-3fa09.
    const name =
      metadata?.name || `${metadata?.generateName ?? ''}${randomBytes(3).toString('hex').slice(1)}`;
    // A generated name that is taken fails here too; no other is tried.
    this.checkIsFree(kind, name, namespace);
    // What follows the spread of the metadata overrides the writer, so nobody chooses a uid or
    // generation, while a given creationTimestamp is kept. The empty version is filled in by
    // #next.
    return this.#store('ADDED', kind, {
      apiVersion: apiVersionOf(kind),
      kind: kind.kind,
      metadata: {
        creationTimestamp: now(),
        ...metadata,
        name,
        namespace,
        uid: randomUUID(),
        resourceVersion: '',
        generation: 1,
      },
      ...fields,
    });
  }

  /** Fails when the new object was made from another version than the current one. */
  replace(
    kind: ResourceKind,
    previous: ClusterObject,
    changed: WrittenObject | ClusterObject,
  ): ClusterObject {
    const { apiVersion: _, kind: __, metadata, ...fields } = copy(changed);
    const { name, namespace, uid, creationTimestamp, deletionTimestamp, deletionGracePeriodSeconds } =
      previous.metadata;
    const { resourceVersion, generation = 1 } = previous.metadata;
    // A writer who sends no version skips this check and replaces whatever is there.
    if (metadata?.resourceVersion && metadata.resourceVersion !== resourceVersion) {
      const message = `Operation cannot be fulfilled on ${kind.plural} "${name}": the object has been modified; please apply your changes to the latest version and try again`;
      throw new ClusterFailure(409, 'Conflict', message, { name, kind: kind.plural });
    }
    // Name, uid and deletion marks come from the previous object, so a write can't rename it or
    // call off its deletion. Labels, owners and finalizers come from the writer, and are gone if
    // left out.
    const object: ClusterObject = {
      apiVersion: previous.apiVersion,
      kind: previous.kind,
      metadata: {
        ...metadata,
        ...{ name, namespace, uid, creationTimestamp, deletionTimestamp, deletionGracePeriodSeconds },
        ...{ resourceVersion, generation },
      },
      ...fields,
    };
    // Works because the old version and generation were put in above. An equal object announces
    // nothing, which lets controllers that write on each pass come to rest. Texts are compared, so
    // another order of fields counts as a change.
    if (JSON.stringify(object) === JSON.stringify(previous)) return previous;
    if (JSON.stringify(object.spec) !== JSON.stringify(previous.spec)) {
      object.metadata.generation = generation + 1;
    }
    const stored = this.#store('MODIFIED', kind, object, previous);
    // An object marked as going leaves as soon as a stored write finds it without finalizers. A
    // timer still pending for it then finds nothing with its uid.
    if (deletionTimestamp && !stored.metadata.finalizers?.length) this.#remove(kind, stored);
    return stored;
  }

  /** Pods and objects with finalizers stay for a while, marked as going. */
  delete(kind: ResourceKind, object: ClusterObject, options: V1DeleteOptions = {}): ClusterObject {
    const { name, uid, finalizers, deletionTimestamp } = object.metadata;
    const expected = options.preconditions?.uid;
    if (expected && expected !== uid) {
      const message = `Operation cannot be fulfilled on ${kind.plural} "${name}": Precondition failed: UID in precondition: ${expected}, UID in object meta: ${uid}`;
      throw new ClusterFailure(409, 'Conflict', message, { name, kind: kind.plural });
    }
    const ofPod = Number(object.spec?.terminationGracePeriodSeconds ?? 30);
    // An explicit 0 is kept by ?? and removes a pod without finalizers at once; other kinds have
    // no grace period.
    const grace = kind.kind === 'Pod' ? (options.gracePeriodSeconds ?? ofPod) : 0;
    // Unless told otherwise, a deleted job leaves its pods behind.
    const { propagationPolicy = kind.kind === 'Job' ? 'Orphan' : 'Background' } = options;
    const dependents = propagationPolicy !== 'Orphan';
    if (!grace && !finalizers?.length) {
      this.#remove(kind, object, dependents);
      return object;
    }
    // Asking again doesn't move the deadline or set a second timer.
    if (deletionTimestamp) return object;
    const metadata = { ...object.metadata, deletionTimestamp: now(grace), deletionGracePeriodSeconds: grace };
    const going = this.#store('MODIFIED', kind, { ...object, metadata }, object);
    if (!finalizers?.length) {
      // In milliseconds: a grace period of 30 seconds gives min(50, 30000), so 50.
      this.#later(() => this.#removeIfThere(kind, going), Math.min(POD_END, grace * 1000));
    }
    return going;
  }

  #later(action: () => void, milliseconds: number): void {
    const timer = setTimeout(() => {
      this.#timers.delete(timer);
      action();
    }, milliseconds);
    this.#timers.add(timer);
  }

  /**
   * The object may have changed or gone since the timer was set. The uid spares a newer one of the
   * same name, and the current state is what gets recorded as deleted.
   */
  #removeIfThere(kind: ResourceKind, { metadata }: ClusterObject): void {
    const current = this.find(kind, metadata.name, metadata.namespace);
    if (current?.metadata.uid === metadata.uid) this.#remove(kind, current);
  }

  /**
   * Takes the object out first, then deletes what it owns and, for a namespace, what is inside.
   * These go through delete, so pods still get their grace period and finalizers still hold. From
   * a deployment this reaches its replica sets, and from them their pods.
   */
  #remove(kind: ResourceKind, object: ClusterObject, withDependents = true): void {
    const { name, namespace, uid } = object.metadata;
    this.#objects.get(kind)?.delete(keyOf(name, namespace));
    // A removal has a version of its own, so those who have seen the last write still learn of it.
    this.#record({ type: 'DELETED', kind, object: this.#next(object), previous: object });
    for (const [other, objects] of this.#objects) {
      // Copied, because deleting takes entries out of the map being walked.
      for (const dependent of [...objects.values()]) {
        const isOwned = dependent.metadata.ownerReferences?.some(owner => owner.uid === uid);
        const isInside = kind.kind === 'Namespace' && dependent.metadata.namespace === name;
        if ((isOwned && withDependents) || isInside) {
          this.delete(other, dependent, { propagationPolicy: 'Background' });
        }
      }
    }
  }

  #store(
    type: 'ADDED' | 'MODIFIED',
    kind: ResourceKind,
    object: ClusterObject,
    previous?: ClusterObject,
  ): ClusterObject {
    const stored = this.#next(object);
    const objects = this.#objects.get(kind) ?? new Map<string, ClusterObject>();
    this.#objects.set(kind, objects);
    objects.set(keyOf(stored.metadata.name, stored.metadata.namespace), stored);
    // Comes after the map is filled, since listeners run at once and may read the store.
    this.#record({ type, kind, object: stored, previous });
    return stored;
  }

  #next(object: ClusterObject): ClusterObject {
    // Makes a new object, so changes recorded earlier keep theirs as it was.
    return { ...object, metadata: { ...object.metadata, resourceVersion: String(++this.#version) } };
  }

  #record(change: ObjectChange): void {
    this.#changes.push(change);
    for (const listener of this.#listeners) listener(change);
  }
}

/** Nobody who holds the original changes what is stored. */
const copy = (
  object: WrittenObject,
): Partial<ClusterObject> & { metadata?: Partial<ObjectMetadata> & { generateName?: string } } =>
  JSON.parse(JSON.stringify(object));

/**
 * Objects without a namespace get a key such as /node-1.
 */
const keyOf = (name: string, namespace = ''): string => `${namespace}/${name}`;

/**
 * The argument shifts the time ahead: 30 gives the moment half a minute from now.
 */
const now = (seconds = 0): string => new Date(Date.now() + seconds * 1000).toISOString().replace(/\.\d+/, '');
