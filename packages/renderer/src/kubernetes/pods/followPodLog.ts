/*
 * Wraps the bridge's log stream so that a single call stops it, and passes on failures only while
 * somebody still follows the log.
 */
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import { openCancellable } from '../../stores/openCancellable.ts';
import type { KubernetesRow } from '../KubernetesRow.ts';

/** Follows the log of one of a pod's containers, until the returned function is called. */
export function followPodLog(
  { name, scope }: KubernetesRow,
  containerName: string,
  callback: TextStreamCallback,
  onFailure: (error: unknown) => void,
  after?: string,
): () => void {
  let isEnded = false;
  const end = openCancellable(
    (_name: string, data: string) => callback('data', data),
    (listener, tokenId) => window.kubernetesReadPodLog(name, containerName, scope, listener, tokenId, after),
    error => {
      if (isEnded) return;
      console.warn(`Error reading the log of container ${containerName} in pod ${name}`, error);
      onFailure(error);
    },
  );
  return () => {
    // Has to be set before end(), so that an error which the stopping itself causes, or one that
    // comes late, is neither logged nor handed to onFailure.
    isEnded = true;
    end();
  };
}
