import { setTimeout as delay } from 'node:timers/promises';
import type { KubernetesObject } from '@kubernetes/client-node';
import type { ResourceChanges } from '@velkor-desktop/core-api/kubernetes-monitoring';
import type { ResourceInformer } from './ResourceInformer.ts';

/** What changes within this time is told together. */
const GATHERING = 100;

/** More in one message would hold up both sides. */
const MOST_TOLD = 200;

/** Tells all objects, then what changes, until the signal is aborted. What comes while a message is being taken waits. */
export async function relayChanges(
  informer: ResourceInformer,
  tell: (changes: ResourceChanges) => Promise<void>,
  signal: AbortSignal,
): Promise<void> {
  // Those that are gone have no object.
  const news = new Map<string, KubernetesObject | undefined>(informer.objects);
  let isTold = news.size === 0 && !informer.isListed;
  let wake = (): void => {};
  const subscription = informer.onDidChange(({ changed, removed }) => {
    for (const object of changed) news.set(object.metadata?.uid ?? '', object);
    for (const uid of removed) news.set(uid, undefined);
    isTold = false;
    wake();
  });
  signal.addEventListener('abort', () => wake(), { once: true });

  while (!signal.aborted) {
    if (isTold) {
      await new Promise<void>(resolve => {
        wake = resolve;
      });
      continue;
    }
    const told = [...news].slice(0, MOST_TOLD);
    for (const [uid] of told) news.delete(uid);
    const isAll = news.size === 0;
    isTold = isAll;
    await tell({
      complete: informer.isListed && isAll,
      changed: JSON.stringify(told.flatMap(([, object]) => object ?? [])),
      removed: told.flatMap(([uid, object]) => (object ? [] : uid)),
    });
    if (isAll) await delay(GATHERING, undefined, { signal }).catch(() => {});
  }
  subscription.dispose();
}
