import { unwrap } from '@velkor-desktop/core-api/bridge/envelope';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { get } from 'svelte/store';
import { showFailure } from '../dialogs/showFailure.ts';
import { kubernetesScope } from './context/kubernetesScope.ts';

interface KubernetesPage {
  kind: string;
  /** Of an object; without one the list of the kind is shown. */
  name?: string;
  namespace?: string;
  /** Where the object is, when that may no longer be the current context. */
  contextName?: string;
}

/** Goes there by the route that an extension can take over. */
export async function openKubernetesPage({
  kind,
  name,
  namespace,
  contextName,
}: KubernetesPage): Promise<void> {
  const page = { kind, ...(name !== undefined && { name }), ...(namespace !== undefined && { namespace }) };
  try {
    // The pages show what is in the current one.
    const current = get(kubernetesScope);
    if (contextName && current && contextName !== current.contextName) {
      throw new Error(
        `It is in the context "${contextName}", but now "${current.contextName}" is the current one.`,
      );
    }
    if (namespace && current && namespace !== current.namespace) {
      await window.kubernetesSetCurrentNamespace(namespace);
    }
    unwrap(await window.navigateToRoute('kubernetes', page));
  } catch (error: unknown) {
    await showFailure(`Unable to show ${kind} ${name ?? 'objects'}`, messageOf(error));
  }
}
