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
}

/** Goes there by the route that an extension can take over. */
export async function openKubernetesPage({ kind, name, namespace }: KubernetesPage): Promise<void> {
  const page = { kind, ...(name !== undefined && { name }), ...(namespace !== undefined && { namespace }) };
  try {
    // The pages show what is in the current one.
    const current = get(kubernetesScope)?.namespace;
    if (namespace && current && namespace !== current) await window.kubernetesSetCurrentNamespace(namespace);
    unwrap(await window.navigateToRoute('kubernetes', page));
  } catch (error: unknown) {
    await showFailure(`Unable to show ${kind} ${name ?? 'objects'}`, messageOf(error));
  }
}
