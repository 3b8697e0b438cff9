import { providerConnections } from '@velkor-desktop/core-api/bridge/providerConnections';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { SendToPage } from '../ipc/SendToPage.ts';
import type { ConnectionOperations, ConnectionShell } from './ConnectionOperations.ts';

/** The terminals in connections that the page has open, by its caller ids. */
export class PageConnectionShells {
  readonly #shells = new Map<number, ConnectionShell>();

  constructor(
    private readonly send: SendToPage,
    private readonly operations: Pick<ConnectionOperations, 'shellInProviderConnection'>,
  ) {}

  open(internalId: string, connection: ProviderConnectionInfo, callerId: number): number {
    // A page that has been loaded anew counts its callers from the start again: the shell before then has no page.
    this.#shells.get(callerId)?.close();
    const tell = (event: string, ...payload: unknown[]): void =>
      this.send(providerConnections.replyChannel('shellInProviderConnection', event), callerId, ...payload);
    const shell = this.operations.shellInProviderConnection(internalId, connection, {
      onData: data => tell('onData', data),
      onError: error => tell('onError', error),
      onEnd: () => {
        this.#shells.delete(callerId);
        tell('onEnd');
      },
    });
    this.#shells.set(callerId, shell);
    return callerId;
  }

  /** Nothing once the terminal has ended. */
  find(callerId: number): ConnectionShell | undefined {
    return this.#shells.get(callerId);
  }

  close(callerId: number): void {
    this.#shells.get(callerId)?.close();
    this.#shells.delete(callerId);
  }
}
