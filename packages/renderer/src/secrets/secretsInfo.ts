import type { SecretInfo } from '@velkor-desktop/core-api/secret-info';
import SecretIcon from '../icons/SecretIcon.svelte';
import type { ActionTraces } from '../stores/ActionTraces.ts';
import { createResourceStore } from '../stores/createResourceStore.ts';

/** A secret that an engine keeps for its containers, and what an action is doing to it. */
export interface SecretInfoUI extends SecretInfo, ActionTraces {
  status?: string;
  selected?: boolean;
}

export const secretsStore = createResourceStore({
  name: 'secrets',
  icon: SecretIcon,
  events: ['extension-started', 'provider-change', 'extensions-started', 'secret-event'],
  load: (): Promise<SecretInfoUI[]> => window.listSecrets(),
  identity: ['engineId', 'Id'],
  status: 'status',
});

/** The secrets of all engines. */
export const secretsInfo = secretsStore.records;
/** What the secrets list searches for. */
export const searchPattern = secretsStore.searchPattern;
export const filtered = secretsStore.filtered;

/** Answers with the failure, if there was one. */
export function removeSecret({ engineId, Id }: SecretInfoUI): Promise<Error | undefined> {
  return secretsStore.run({ engineId, Id }, 'DELETING', () => window.removeSecret(engineId, Id));
}
