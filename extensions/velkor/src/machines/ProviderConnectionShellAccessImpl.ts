import { readFileSync } from 'node:fs';
import type {
  ProviderConnectionShellAccess,
  ProviderConnectionShellAccessSession,
} from '@velkor-desktop/api';
import type { MachineInfo } from './MachineInfo.ts';
import { MachineShell } from './MachineShell.ts';

/** Opens shells on a machine, one at a time. */
export class ProviderConnectionShellAccessImpl implements ProviderConnectionShellAccess {
  readonly #machine: Pick<MachineInfo, 'port' | 'remoteUsername' | 'identityPath'>;
  #shell: MachineShell | undefined;

  constructor(machine: Pick<MachineInfo, 'port' | 'remoteUsername' | 'identityPath'>) {
    this.#machine = machine;
  }

  open(): ProviderConnectionShellAccessSession {
    this.dispose();
    const { port, remoteUsername: username, identityPath } = this.#machine;
    const privateKey = readFileSync(identityPath);
    // Only a machine of this computer is behind the port, and only its key opens it.
    this.#shell = new MachineShell({ host: 'localhost', port, username, privateKey, hostKeys: 'any' });
    return this.#shell;
  }

  dispose(): void {
    this.#shell?.close();
    this.#shell = undefined;
  }
}
