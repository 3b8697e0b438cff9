import { dirname, join } from 'node:path';
import { openShell } from '@velkor-desktop/shell/openShell';
import { applicationFilesIn } from './application/ApplicationFiles.ts';
import { ApplicationMain } from './application/ApplicationMain.ts';
import type { Directories } from './directories/Directories.ts';
import { surviveUncaughtErrors } from './errors/surviveUncaughtErrors.ts';
import { localHost } from './host/localHost.ts';
import { product } from './product/product.ts';

export async function startApplication(directories: Directories, buildFolder: string): Promise<void> {
  const installFolder = dirname(buildFolder);
  const shell = await openShell({
    dataFolder: directories.getDataDirectory(),
    installFolder,
    argv: process.argv,
  });
  surviveUncaughtErrors(process);
  await new ApplicationMain({
    shell,
    host: localHost,
    product,
    directories,
    files: applicationFilesIn(buildFolder),
    extensions: {
      builtIn: join(installFolder, 'extensions'),
      build: buildFolder,
      extra: join(installFolder, 'extensions-extra'),
      argv: process.argv,
    },
    argv: process.argv,
  }).main();
}
