/*
 * Binds a container's engine and id into the operations that a terminal needs. Only opening uses
 * both; sending, resizing and leaving address the shell by its own id.
 */
import type { ShellAccess } from '../terminal/ShellKeeper.ts';

/** The shell in a container. */
export function containerShell({ engineId, id }: { engineId: string; id: string }): ShellAccess {
  return {
    place: `container ${id}`,
    open: (onData, onError, onEnd) => window.shellInContainer(engineId, id, onData, onError, onEnd),
    send: (shellId, data) => window.shellInContainerSend(shellId, data),
    resize: (shellId, columns, rows) => window.shellInContainerResize(shellId, columns, rows),
    leave: shellId => window.shellInContainerDetach(shellId),
  };
}
