import type { KubernetesObject } from '@kubernetes/client-node';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { get } from 'svelte/store';
import { showFailure } from '../dialogs/showFailure.ts';
import { kubernetesScope } from './context/kubernetesScope.ts';

/** Applies objects and tells how it went; answers whether it went well. */
export async function applyYaml(
  contextName: string,
  apply: () => Promise<KubernetesObject[]>,
  describe: (applied: readonly KubernetesObject[]) => string,
): Promise<boolean> {
  const title = 'Apply Kubernetes YAML';
  /** Who has gone to another cluster since would take it for that one. */
  const namePlace = (): string =>
    get(kubernetesScope)?.contextName === contextName ? '' : `\n\nThis was in the context "${contextName}".`;
  try {
    const applied = await apply();
    // It is done, whenever this is read.
    void window.showMessageBox({
      title,
      type: applied.length > 0 ? 'info' : 'warning',
      message: `${applied.length > 0 ? describe(applied) : 'No resource(s) were applied.'}${escapeMarkdown(namePlace())}`,
      buttons: ['Dismiss'],
    });
    return true;
  } catch (error: unknown) {
    // Not logged: it can quote what a secret holds, and whoever asks for help sends the log along.
    const reason = error instanceof Error ? error.message : String(error);
    void showFailure(`${title} Failed`, `Could not apply Kubernetes YAML: ${reason}${namePlace()}`);
    return false;
  }
}
