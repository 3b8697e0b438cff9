import { setTimeout as delay } from 'node:timers/promises';
import type { KubernetesObject } from '@kubernetes/client-node';
import type { ResourceChanges } from '@velkor-desktop/core-api/kubernetes-monitoring';
import type { ResourceInformer } from './ResourceInformer.ts';

/** What changes within this time is told together. */
const GATHERING = 100;

/** More letters in one message would hold up both sides. A Helm release alone can have a million. */
const MESSAGE_SIZE = 1_000_000;

/** Tells all objects, then what changes, until the signal is aborted. What comes while a message is being taken waits. */
export async function relayChanges(
  informer: Pick<ResourceInformer, 'objects' | 'isListed' | 'onDidChange'>,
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
    const changed: string[] = [];
    const removed: string[] = [];
    let size = 0;
    for (const [uid, object] of news) {
      if (size >= MESSAGE_SIZE) break;
      news.delete(uid);
      const text = object ? JSON.stringify(object) : uid;
      (object ? changed : removed).push(text);
      size += text.length;
    }
    const isAll = news.size === 0;
    isTold = isAll;
    await tell({
      complete: informer.isListed && isAll,
      changed: `[${changed.join()}]`,
      removed,
    });
    if (isAll) await delay(GATHERING, undefined, { signal }).catch(() => {});
  }
  subscription.dispose();
}
