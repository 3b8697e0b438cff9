import { area } from './area.ts';
import { stream } from './operation.ts';

/** The installer answers this itself. */
export const extensionInstaller = area('extension-installer', {
  /** A failure is told by `onError` alone. The id is that of the catalog, from which the image's name comes. */
  extensionInstallFromImage: stream<void>()(
    (
      imageName: string,
      onLog: (line: string) => void,
      onError: (error: string) => void,
      extensionId?: string,
    ) => ({
      listener: { log: onLog, error: onError, end: () => {} },
      request: callerId => [imageName, callerId, extensionId],
    }),
    { name: 'install-from-image', oneWay: true, until: event => event !== 'log' },
  ),
});
