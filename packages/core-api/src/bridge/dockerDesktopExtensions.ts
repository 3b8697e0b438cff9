import { area } from './area.ts';
import { request, stream } from './operation.ts';

/** Extensions that were made for Docker Desktop. */
export const dockerDesktopExtensions = area('docker-desktop-plugin', {
  /** A failure is told by `onError` alone. */
  ddExtensionInstall: stream<void>()(
    (imageName: string, onLog: (line: string) => void, onError: (error: string) => void) => ({
      listener: { log: onLog, error: onError, end: () => {} },
      request: callerId => [imageName, callerId],
    }),
    { name: 'install', oneWay: true, until: event => event !== 'log' },
  ),
  ddExtensionDelete: request<[extensionId: string], void>('delete'),
  /** The file address of the script that runs before an extension's page. */
  getDDPreloadPath: request<[], string>('get-preload-script'),
});
