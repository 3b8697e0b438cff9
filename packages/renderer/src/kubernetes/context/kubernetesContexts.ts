import type { KubernetesContext } from '@velkor-desktop/core-api/kubernetes-context';
import { derived, writable } from 'svelte/store';
import { kubernetesContextIcon } from '../../icons/kubernetesContextIcon.ts';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The contexts of the kubeconfig, as the page shows them. */
export interface KubernetesContextUI extends KubernetesContext {
  /** An image's address. */
  icon?: string;
  /** What went wrong with the context in the settings. */
  error?: string;
}

const UNKNOWN: KubernetesContextUI[] = [];

export const kubernetesContexts = writable(UNKNOWN);

/** Until then, there may be a current one, too. */
export const kubernetesContextsAreKnown = derived(kubernetesContexts, contexts => contexts !== UNKNOWN);

export const kubernetesNoCurrentContext = derived(
  kubernetesContexts,
  contexts => !contexts.some(({ currentContext }) => currentContext),
);

new EventFedStore({
  name: 'kubernetes contexts',
  store: kubernetesContexts,
  events: ['extensions-started', 'kubernetes-context-update'],
  load: async () => {
    const contexts = await window.kubernetesGetDetailedContexts();
    return contexts.map(context => ({ ...context, icon: kubernetesContextIcon }));
  },
}).setupWithPause();

/** Fails when the name stands for another context by now, as after another kubeconfig has taken the file's place. */
export async function requireUnchanged({ name, user, clusterInfo }: KubernetesContext): Promise<void> {
  const contexts = await window.kubernetesGetDetailedContexts();
  const found = contexts.find(context => context.name === name);
  if (!found || (found.user === user && found.clusterInfo?.server === clusterInfo?.server)) return;
  throw new Error(`"${name}" is another context by now. Look at it, and try again.`);
}

export function setContextError(
  contexts: readonly KubernetesContextUI[],
  name: string,
  error: unknown,
): KubernetesContextUI[] {
  return contexts.map(context =>
    context.name === name ? { ...context, error: String(error) } : { ...context },
  );
}

/** Without a name all errors go. */
export function clearContextError(
  contexts: readonly KubernetesContextUI[],
  name?: string,
): KubernetesContextUI[] {
  return contexts.map(context => {
    const copy = { ...context };
    if (name === undefined || name === context.name) delete copy.error;
    return copy;
  });
}
