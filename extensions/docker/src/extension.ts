/*
 * Wires the extension together: one DockerContextHandler, built on one DockerConfig, serves the
 * compatibility setup, the daemon monitor and the functions offered to other extensions.
 * Activation starts the file cleanup and the setup without awaiting them, so it can resolve while
 * both still run. The config and the setup are handed to the subscriptions, whereas deactivate()
 * stops the monitor.
 */
import { join } from 'node:path';
import type { ExtensionContext } from '@velkor-desktop/api';
import type { DockerExtensionApi } from '@velkor-desktop/docker-extension-api';
import { removeAbandonedFiles } from '@velkor-desktop/system/abandonedFiles';
import { DockerCompatibilitySetup } from './DockerCompatibilitySetup.ts';
import { DockerConfig } from './DockerConfig.ts';
import { DockerContextHandler } from './DockerContextHandler.ts';
import { DockerDaemonMonitor } from './DockerDaemonMonitor.ts';

/**
 * Held by the module because deactivate() gets no arguments.
 */
let monitor: DockerDaemonMonitor | undefined;

export async function activate(extensionContext: ExtensionContext): Promise<DockerExtensionApi> {
  const config = new DockerConfig();
  const contextHandler = new DockerContextHandler(config);
  // The logins of registries are in it.
  void removeAbandonedFiles(join(config.getPath(), 'config.json'));

  const compatibilitySetup = new DockerCompatibilitySetup(contextHandler);
  extensionContext.subscriptions.push(config, compatibilitySetup);
  // A failed setup is logged and leaves the activation intact.
  compatibilitySetup.init().catch((error: unknown) => {
    console.error('Error while initializing docker compatibility setup', error);
  });

  monitor = new DockerDaemonMonitor(extensionContext, contextHandler);
  monitor.start();

  return {
    listContexts: () => contextHandler.listContexts(),
    createContext: context => contextHandler.createContext(context),
    removeContext: name => contextHandler.removeContext(name),
  };
}

export function deactivate(): void {
  monitor?.stop();
  console.log('stopping docker extension');
}
