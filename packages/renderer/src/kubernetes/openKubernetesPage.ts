import { unwrap } from '@velkor-desktop/core-api/bridge/envelope';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { showFailure } from '../dialogs/showFailure.ts';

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
    unwrap(await window.navigateToRoute('kubernetes', page));
  } catch (error: unknown) {
    await showFailure(`Unable to show ${kind} ${name ?? 'objects'}`, messageOf(error));
  }
}
