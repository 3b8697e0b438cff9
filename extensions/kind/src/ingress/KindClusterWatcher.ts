import { setTimeout as sleep } from 'node:timers/promises';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { readWatch } from '@velkor-desktop/system/readWatch';
import type { ClusterAccess } from './ClusterAccess.ts';

/** A node or a pod. */
interface Resource {
  metadata?: { uid?: string };
  status?: { conditions?: { type: string; status: string }[] };
}

interface ResourceList {
  metadata: { resourceVersion: string };
  items: Resource[];
}

/** For each wait. */
const TIMEOUT = 30_000;
const PAUSE_BEFORE_RETRY = 500;

/** A cluster that is just starting may fail so. */
const EXPECTED_ERRORS =
  /ECONNREFUSED|ETIMEDOUT|ENOTFOUND|connect timeout|socket hang up|404|503 Service Unavailable|connection refused|AbortError/i;

/** Waits for the parts of a new cluster. */
export class KindClusterWatcher {
  constructor(private readonly cluster: Pick<ClusterAccess, 'get' | 'getJson'>) {}

  waitForNodesReady(): Promise<void> {
    return this.#waitForResources('/api/v1/nodes');
  }

  /** Waits for the pods of the cluster's own namespace that a selector such as `k8s-app=kube-dns` finds. */
  waitForSystemPodsReady(labelSelector: string): Promise<void> {
    const query = `labelSelector=${encodeURIComponent(labelSelector)}`;
    return this.#waitForResources(`/api/v1/namespaces/kube-system/pods?${query}`);
  }

  async #waitForResources(path: string): Promise<void> {
    const timeout = AbortSignal.timeout(TIMEOUT);
    // Also ends the watch when the wait is over.
    const wait = new AbortController();
    const signal = AbortSignal.any([timeout, wait.signal]);
    try {
      await this.#followUntilReady(path, signal);
    } catch (error: unknown) {
      if (timeout.aborted) throw new Error(`Timeout waiting for resources at ${path}`);
      throw error;
    } finally {
      wait.abort();
    }
  }

  async #followUntilReady(path: string, signal: AbortSignal): Promise<void> {
    let list: ResourceList | undefined = await this.cluster.getJson<ResourceList>(path, signal);
    for (;;) {
      try {
        list ??= await this.cluster.getJson<ResourceList>(path, signal);
        if (await this.#watchUntilReady(path, list, signal)) return;
      } catch (error: unknown) {
        signal.throwIfAborted();
        const text = messageOf(error);
        if (!EXPECTED_ERRORS.test(text)) console.warn(`Unexpected error while watching ${path}: ${text}`);
      }
      list = undefined;
      await sleep(PAUSE_BEFORE_RETRY, undefined, { signal });
    }
  }

  /** Answers false when the cluster ends the watch before. */
  async #watchUntilReady(path: string, list: ResourceList, signal: AbortSignal): Promise<boolean> {
    const resources = new Map<string | undefined, Resource>();
    for (const resource of list.items) resources.set(resource.metadata?.uid, resource);
    if (areReady(resources)) return true;
    const separator = path.includes('?') ? '&' : '?';
    const query = `${separator}watch=true&resourceVersion=${list.metadata.resourceVersion}`;
    for await (const { type, object } of readWatch<Resource>(await this.cluster.get(path + query, signal))) {
      if (type === 'ERROR') return false;
      if (type === 'DELETED') resources.delete(object.metadata?.uid);
      else resources.set(object.metadata?.uid, object);
      if (areReady(resources)) return true;
    }
    return false;
  }
}

/** An empty set isn't: its first one is still to come. */
function areReady(resources: ReadonlyMap<unknown, Resource>): boolean {
  const isReady = ({ status }: Resource): boolean =>
    status?.conditions?.some(condition => condition.type === 'Ready' && condition.status === 'True') ?? false;
  return resources.size > 0 && [...resources.values()].every(isReady);
}
