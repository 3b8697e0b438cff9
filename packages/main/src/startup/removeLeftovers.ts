import { removeAbandonedFiles, removeAbandonedFolders } from '@velkor-desktop/system/abandonedFiles';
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
    void removeAbandonedFiles(file);
  }
  void removeAbandonedFolders(container.get<Host>(Host).temporaryFolder);
}
