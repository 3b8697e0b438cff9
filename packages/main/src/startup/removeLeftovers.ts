import { existsSync, realpathSync } from 'node:fs';
import { dirname } from 'node:path';
import { removeAbandonedFiles } from '@velkor-desktop/system/abandonedFiles';
import { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { Host } from '../host/Host.ts';
import { KubernetesClient } from '../kubernetes/KubernetesClient.ts';
import { SafeStorageRegistry } from '../safeStorage/SafeStorageRegistry.ts';
import type { Startup } from './StartupStep.ts';

/** Removes what this application has left behind when it was killed: credentials may be in it. Nothing waits for that. */
export function removeLeftovers({ container }: Startup): void {
  for (const file of [
    container.get(ConfigurationRegistry).getSettingsFile(),
    container.get(SafeStorageRegistry).getSafeStorageDataPath(),
    container.get(KubernetesClient).getKubeconfig().fsPath,
  ]) {
    // Written anew, a file stays where a link leads to.
    const target = existsSync(file) ? realpathSync(file) : file;
    void removeAbandonedFiles(dirname(target));
  }
  void removeAbandonedFiles(container.get<Host>(Host).temporaryFolder);
}
