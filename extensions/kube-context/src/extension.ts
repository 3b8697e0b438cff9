/*
 * Connects a KubeContexts to the kubeconfig file and to two commands. The file is read once at the
 * start, if it exists, and again on each event that isn't its deletion.
 */
import { existsSync } from 'node:fs';
import { commands, type ExtensionContext, kubernetes } from '@velkor-desktop/api';
import { KubeContexts } from './KubeContexts.ts';

/** The file isn't waited for: the application shows its first lists only once the extensions have started. */
export function activate({ subscriptions }: ExtensionContext): void {
  console.log('starting extension kube-context');
  const contexts = new KubeContexts();
  // Catches its own failures, so that the call at the start, which nobody waits for, can't end in
  // an unhandled rejection.
  const update = async (file: string): Promise<void> => {
    try {
      await contexts.updateContext(file);
    } catch (error: unknown) {
      console.error(`Unable to show the contexts of ${file}`, error);
    }
  };
  subscriptions.push(
    contexts,
    kubernetes.onDidUpdateKubeconfig(({ type, location }) =>
      type === 'DELETE' ? contexts.deleteContext() : update(location.fsPath),
    ),
    commands.registerCommand('kubecontext.switch', (name?: unknown) => contexts.setContext(name)),
    commands.registerCommand('kubecontext.quickpick', () => contexts.pickContext()),
  );
  const file = kubernetes.getKubeconfig().fsPath;
  // Without a file there is nothing to report yet: the event of its creation leads to the same
  // update.
  if (existsSync(file)) void update(file);
}

export function deactivate(): void {
  console.log('stopping kube-context extension');
}
