/*
 * Keeps the running extension between the application's two calls, and gives the caller an exec
 * that passes the connection's machine type on to the engine's program.
 */
import type { ExtensionContext } from '@velkor-desktop/api';
import type { VelkorExtensionApi } from '@velkor-desktop/velkor-extension-api';
import { execVelkor } from './engine/execVelkor.ts';
import { VelkorExtension } from './VelkorExtension.ts';

let extension: VelkorExtension | undefined;

export async function activate(extensionContext: ExtensionContext): Promise<VelkorExtensionApi> {
  extension = new VelkorExtension(extensionContext);
  await extension.activate();
  return {
    exec: (args, { connection, ...options } = {}) =>
      execVelkor(args, connection?.connection.vmTypeDisplayName, options),
  };
}

export async function deactivate(): Promise<void> {
  // Cleared before the wait, so a second call finds nothing left to stop.
  const stopped = extension;
  extension = undefined;
  await stopped?.deactivate();
}
