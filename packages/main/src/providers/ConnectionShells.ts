/*
 * Keeps a terminal for each place, made of provider, connection type and name, so that viewers
 * come and go without ending the shell underneath. Opening goes through the kept terminals, which
 * call back for a real shell when none runs. Output then flows from the shell to their listener,
 * and input returns through the object handed back.
 */
import type { ProviderConnection } from '@velkor-desktop/api';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { TerminalView } from '../terminals/KeptTerminal.ts';
import { KeptTerminals } from '../terminals/KeptTerminals.ts';
import type { TerminalListener } from '../terminals/TerminalListener.ts';
import type { ConnectionOperations } from './ConnectionOperations.ts';
import { getMatchingConnectionFromProvider } from './getMatchingConnectionFromProvider.ts';
import type { ProviderConnections } from './ProviderConnections.ts';
import type { ProviderLookup } from './ProviderLookup.ts';

/** The shells on the machines behind connections. They go on while the page shows something else. */
export class ConnectionShells {
  readonly #terminals: KeptTerminals;
  /**
   * Keyed by the connection object, as that is what `onDidStop` hands over. An entry outlives its
   * shell until a new shell replaces it or the connection is gone.
   */
  readonly #open = new Map<ProviderConnection, { place: string; end: () => void }>();

  constructor(
    private readonly providers: ProviderLookup,
    private readonly operations: Pick<ConnectionOperations, 'shellInProviderConnection'>,
    connections: Pick<ProviderConnections, 'onDidStop'>,
    getScrollback: () => number,
  ) {
    this.#terminals = new KeptTerminals(getScrollback);
    connections.onDidStop(({ connection, isGone }) => {
      const shell = this.#open.get(connection);
      // Not every extension notices that the machine has taken its shell along.
      shell?.end();
      // After a mere stop the terminal is kept, so that its place can be opened again.
      if (!shell || !isGone) return;
      this.#open.delete(connection);
      void this.#terminals.forget(shell.place);
    });
  }

  /** Leads the viewer to the connection's shell, and opens one unless it still runs. */
  open(internalId: string, info: ProviderConnectionInfo, viewer: TerminalListener): Promise<TerminalView> {
    // JSON keeps the parts apart whatever characters a name holds, so two connections can't share
    // a place by accident.
    const place = JSON.stringify([internalId, info.connectionType, info.name]);
    return this.#terminals.open(place, viewer, async listener => {
      if (info.status !== 'started') throw new Error(`${info.name} has no shell while it isn't started.`);
      const connection = getMatchingConnectionFromProvider(
        this.providers.getMatchingProvider(internalId),
        info,
      );
      let isOpen = true;
      const end = (): void => {
        // The extension, a stop and the terminal can each call this, and closing may bring `onEnd`
        // in turn. As the flag falls before the close, such a nested call returns at once and the
        // listener hears of one end.
        if (!isOpen) return;
        isOpen = false;
        shell.close();
        listener.onEnd();
      };
      const shell = this.operations.shellInProviderConnection(internalId, info, {
        onData: data => listener.onData(data),
        onError: error => listener.onError(error),
        onEnd: end,
      });
      this.#open.set(connection, { place, end });
      return {
        write: data => shell.write(data),
        resize: (cols, rows) => shell.resize({ cols, rows }),
        end: async () => end(),
      };
    });
  }

  asyncDispose(): Promise<void> {
    return this.#terminals.asyncDispose();
  }
}
