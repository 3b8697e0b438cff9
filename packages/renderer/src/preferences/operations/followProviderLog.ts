import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { Terminal } from '@xterm/xterm';
import { TerminalFeed } from '../../terminal/TerminalFeed.ts';
import { writeToTerminal } from './writeToTerminal.ts';

/**
 * Writes the log of a provider, or of one of its connections, into a terminal.
 * @returns ends the log
 */
export function followProviderLog(
  terminal: Terminal,
  internalId: string,
  connection?: ProviderConnectionInfo,
  onWrite: () => void = () => {},
): () => void {
  const feed = new TerminalFeed(terminal);
  const write = (values: unknown[]): void => {
    writeToTerminal(feed, values);
    onWrite();
  };
  window
    .startReceiveLogs(internalId, write, write, write, connection)
    .catch((error: unknown) => console.error('Error reading the log', error));
  return () => {
    window
      .stopReceiveLogs(internalId, connection)
      .catch((error: unknown) => console.error('Error leaving the log', error));
  };
}
