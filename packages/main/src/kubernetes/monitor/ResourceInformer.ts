import { setTimeout as delay } from 'node:timers/promises';
import type { KubernetesObject } from '@kubernetes/client-node';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { type KubernetesResourceName, kubernetesKinds } from '@velkor-desktop/core-api/kubernetes-resources';
import { readWatch } from '@velkor-desktop/system/readWatch';
import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';

/** What has changed since the last time; the removed ones by their uid. */
export interface ObjectChanges {
  readonly changed: readonly KubernetesObject[];
  readonly removed: readonly string[];
}

/** Where the informer gets its objects, until the signal is aborted. */
interface InformerConnection {
  client: ClusterClient;
  signal: AbortSignal;
  /** Called when the cluster has begun to tell of changes, and when it lacks the resource. */
  onAnswer: () => void;
}

const NOT_FOUND = 404;
const GONE = 410;

/** A watch that ends sooner wasn't a good one: after several of them, the pauses in between grow. */
const GOOD_WATCH = 10_000;
const FIRST_PAUSE = 500;
const LONGEST_PAUSE = 10_000;

/** So that the watch is let go by the cluster, and not by something on the way. */
const WATCH_SECONDS = 300;

/** Knows the objects of one resource as the cluster has them, and as it last had them while it can't be reached. */
export class ResourceInformer {
  readonly #objects = new Map<string, KubernetesObject>();
  #isListed = false;
  /** Up to where the cluster's changes are known; nothing when it must be listed anew. */
  #version: string | undefined;
  /** By whom that was said. */
  #client: ClusterClient | undefined;
  #knownServers = 0;
  readonly #onDidChange = new EventEmitter<ObjectChanges>();
  readonly onDidChange = this.#onDidChange.event;

  constructor(
    readonly resource: KubernetesResourceName,
    private readonly apiVersion: string,
    private readonly path: string,
    /** Leaves out what isn't wanted. */
    private readonly fieldSelector?: string,
  ) {}

  get objects(): ReadonlyMap<string, KubernetesObject> {
    return this.#objects;
  }

  /** Whether all objects have been told at least once. */
  get isListed(): boolean {
    return this.#isListed;
  }

  /** Follows the cluster until that can't be reached or refuses, unless it lacks the resource. */
  async follow({ client, signal, onAnswer }: InformerConnection): Promise<void> {
    if (this.#client !== client) this.#version = undefined;
    this.#client = client;
    let pause = 0;
    while (!signal.aborted) {
      const began = performance.now();
      try {
        this.#version ??= await this.#list(client, signal);
        await this.#watch(client, signal, onAnswer);
      } catch (error: unknown) {
        if (signal.aborted) return;
        if (!(error instanceof ClusterError)) throw error;
        // The cluster has no such resource.
        if (error.status === NOT_FOUND) {
          this.clear();
          return onAnswer();
        }
        if (error.status !== GONE) throw error;
        this.#version = undefined;
      }
      if (performance.now() - began > GOOD_WATCH) pause = 0;
      await delay(pause, undefined, { signal }).catch(() => {});
      pause = Math.min(pause * 2 || FIRST_PAUSE, LONGEST_PAUSE);
    }
  }

  /** There are none: the cluster lacks the resource, or the user may not see it, or the objects were those of another cluster. */
  clear(): void {
    this.#version = undefined;
    this.#take([], [...this.#objects.keys()]);
  }

  async #list(client: ClusterClient, signal: AbortSignal): Promise<string | undefined> {
    this.#knownServers = client.knownServers;
    const gone = new Set(this.#objects.keys());
    let version: string | undefined;
    const query = { fieldSelector: this.fieldSelector };
    const pages = client.list<KubernetesObject>(this.path, { query, signal });
    for await (const { metadata, items } of pages) {
      version = metadata.resourceVersion;
      for (const { metadata: { uid = '' } = {} } of items) gone.delete(uid);
      if (metadata.continue) this.#change(items, []);
      else this.#take(items, gone);
    }
    return version;
  }

  /** With this, all objects are known. */
  #take(items: readonly KubernetesObject[], gone: Iterable<string>): void {
    this.#isListed = true;
    this.#change(items, gone);
  }

  /** Until the cluster, or something on the way to it, ends the answer. */
  async #watch(client: ClusterClient, signal: AbortSignal, onAnswer: () => void): Promise<void> {
    const query = {
      fieldSelector: this.fieldSelector,
      watch: true,
      allowWatchBookmarks: true,
      resourceVersion: this.#version,
      timeoutSeconds: WATCH_SECONDS,
    };
    const response = await client.stream(this.path, { query, signal });
    // The versions of another cluster mean nothing.
    if (client.knownServers > this.#knownServers) {
      response.destroy();
      this.#version = undefined;
      return;
    }
    onAnswer();
    for await (const { type, object } of readWatch(response)) {
      if (type === 'ERROR') {
        const { message = 'The cluster has ended a watch', code: status, reason } = object;
        throw new ClusterError(message, { status, reason });
      }
      const { uid = '', resourceVersion } = object.metadata ?? {};
      this.#version = resourceVersion;
      if (type === 'DELETED') this.#change([], [uid]);
      else if (type !== 'BOOKMARK') this.#change([object], []);
    }
  }

  #change(objects: readonly KubernetesObject[], gone: Iterable<string>): void {
    const changed = objects.filter(({ metadata }) => {
      const known = this.#objects.get(metadata?.uid ?? '');
      return !known || known.metadata?.resourceVersion !== metadata?.resourceVersion;
    });
    const kept = changed.map(object => this.#complete(object));
    for (const object of kept) this.#objects.set(object.metadata?.uid ?? '', object);
    const removed = [...gone].filter(uid => this.#objects.delete(uid));
    this.#onDidChange.fire({ changed: kept, removed });
  }

  /** In a list, the objects don't say what they are. Who has managed which field fills half of them, and nobody reads it. */
  #complete({ metadata, ...object }: KubernetesObject): KubernetesObject {
    const { managedFields, ...read } = metadata ?? {};
    return {
      apiVersion: this.apiVersion,
      kind: kubernetesKinds[this.resource].kind,
      metadata: read,
      ...object,
    };
  }
}
