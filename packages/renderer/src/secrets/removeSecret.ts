import { type SecretInfoUI, secretsStore } from './secretsInfo.ts';

/** Answers with the failure, if there was one. */
export function removeSecret({ engineId, Id }: SecretInfoUI): Promise<Error | undefined> {
  return secretsStore.run({ engineId, Id }, 'DELETING', () => window.removeSecret(engineId, Id));
}
