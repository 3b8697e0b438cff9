import { safeStorage } from 'electron';
import type { Secrets } from '../Secrets.ts';

/** Electron's encryption, but never with the fixed key that it falls back to on a Linux desktop without a secret store. */
export const electronSecrets: Secrets = {
  encryptStringAsync: async text => {
    if (process.platform === 'linux' && safeStorage.getSelectedStorageBackend() === 'basic_text') {
      throw new Error('This desktop has no secret store');
    }
    return safeStorage.encryptStringAsync(text);
  },
  decryptStringAsync: encrypted => safeStorage.decryptStringAsync(encrypted),
};
