import { writeFileSync } from 'node:fs';
import { setDefaultAutoSelectFamilyAttemptTimeout } from 'node:net';
import { dirname, join } from 'node:path';
import { openShell } from '@velkor-desktop/shell/openShell';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { ApplicationMain } from './application/ApplicationMain.ts';
import type { Directories } from './directories/Directories.ts';
import { surviveUncaughtErrors } from './errors/surviveUncaughtErrors.ts';
import { localHost } from './host/localHost.ts';
import { isWindows } from './host/platform.ts';
import { product } from './product/product.ts';
import { applicationFilesIn } from './window/ApplicationFiles.ts';
import { findMainWindow } from './window/findMainWindow.ts';

/**
 * Where a name has several addresses, such as `localhost`, Node.js gives one up after 250 ms, also when it was busy itself, and
 * never comes back to it. A lost first packet is repeated after a second; past a dead address, each connection takes this long.
 */
const LONGEST_CONNECTING = 1500;

export async function startApplication(directories: Directories, buildFolder: string): Promise<void> {
  // Windows would run another docker.exe first: one that lies in the folder that the application was started in.
  if (isWindows(localHost)) process.env.NoDefaultCurrentDirectoryInExePath = '1';
  setDefaultAutoSelectFamilyAttemptTimeout(LONGEST_CONNECTING);
  const installFolder = dirname(buildFolder);
  const shell = await openShell({
    dataFolder: directories.getDataDirectory(),
    installFolder,
    argv: process.argv,
  });
  surviveUncaughtErrors(process);
  tellOfFirstScreen(shell, process.env.VELKOR_DESKTOP_SHOWN_FILE);
  reloadOnRequest(shell);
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

/** Makes the file once the window shows its page: `npm start` opens a browser when Electron fails before that. */
function tellOfFirstScreen({ app }: Shell, file: string | undefined): void {
  if (!file) return;
  app.once('web-contents-created', (_event, page) => {
    page.once('did-finish-load', () => writeFileSync(file, ''));
  });
}

/** `npm run dev` asks for it when only the page has changed. */
function reloadOnRequest(shell: Shell): void {
  process.on('message', message => {
    if (message === 'reload') findMainWindow(shell)?.webContents.reload();
  });
}
