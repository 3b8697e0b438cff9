import { realpath } from 'node:fs/promises';
import { dirname } from 'node:path';
import { removeAbandonedFiles } from '@velkor-desktop/system/abandonedFiles';
import { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { Host } from '../host/Host.ts';
import { KubernetesClient } from '../kubernetes/KubernetesClient.ts';
import { SafeStorageRegistry } from '../safeStorage/SafeStorageRegistry.ts';
import type { Startup } from './StartupStep.ts';

/** Removes what this application has left behind when it was killed: credentials may be in it. Nothing waits for that. */
export function removeLeftovers({ container }: Startup): void {
  const files = [
    container.get(ConfigurationRegistry).getSettingsFile(),
    container.get(SafeStorageRegistry).getSafeStorageDataPath(),
    container.get(KubernetesClient).getKubeconfig().fsPath,
  ];
  const remove = async (): Promise<void> => {
    // Written anew, a file stays where a link leads to.
    const folders = await Promise.all(
      files.map(async file => dirname(await realpath(file).catch(() => file))),
    );
    for (const folder of new Set([...folders, container.get<Host>(Host).temporaryFolder])) {
      await removeAbandonedFiles(folder);
    }
  };
  remove().catch((error: unknown) => console.error('Unable to remove what was left behind', error));
}
