import { join } from 'node:path';

/** The application's own files, beside the main process's. */
export interface ApplicationFiles {
  /** The page of the main window. */
  page: string;
  bridge: string;
  bridgeWebview: string;
  bridgeDockerExtension: string;
}

export function applicationFilesIn(folder: string): ApplicationFiles {
  return {
    page: join(folder, 'renderer', 'index.html'),
    bridge: join(folder, 'bridge', 'index.js'),
    bridgeWebview: join(folder, 'bridge-webview', 'index.js'),
    bridgeDockerExtension: join(folder, 'bridge-docker-extension', 'index.js'),
  };
}
