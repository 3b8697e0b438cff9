/*
 * Binds the bridge's exec calls to one container, so that a terminal can use the shell without
 * knowing about pods.
 */
import type { ShellAccess } from '../../terminal/ShellKeeper.ts';
import type { KubernetesRow } from '../KubernetesRow.ts';

/** The shell in one of a pod's containers. */
export function podShell({ name, scope }: KubernetesRow, containerName: string): ShellAccess {
  return {
    place: `container ${containerName} in pod ${name}`,
    open: (onData, onError, onEnd) =>
      window.kubernetesExec(name, containerName, scope, onData, onError, onEnd),
    // From here on the id alone names the shell; pod, container and scope matter only for opening
    // it.
    send: (shellId, data) => window.kubernetesExecSend(shellId, data),
    resize: (shellId, columns, rows) => window.kubernetesExecResize(shellId, columns, rows),
    leave: shellId => window.kubernetesExecDetach(shellId),
  };
}
