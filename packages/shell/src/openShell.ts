import { accessSync, constants, mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { temporaryPath } from '@velkor-desktop/system/abandonedFiles';
import type { Shell } from './Shell.ts';

export interface ShellOptions {
  /** The folder in which the application keeps its data: the shell's own things go into `shell` there. */
  dataFolder: string;
  /** The folder of the installed application, with its package.json. */
  installFolder: string;
  /** The process's arguments. With `--remote-debugging-port=N`, automation clients can attach to the window on that port. */
  argv: string[];
}

/** Electron when this process runs in it, else the installed browser. */
export async function openShell(options: ShellOptions): Promise<Shell> {
  const folder = makeFolder(join(options.dataFolder, 'shell'));
  if (process.versions.electron) return (await import('./electron/electronShell.ts')).electronShell(folder);
  const { BrowserShell } = await import('./browser/BrowserShell.ts');
  return BrowserShell.open({ ...options, dataFolder: folder });
}

/** Where it can't be written, a temporary one serves: it takes a window to tell the user that. */
function makeFolder(folder: string): string {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    accessSync(folder, constants.W_OK);
    return folder;
  } catch (error: unknown) {
    console.error('The shell keeps nothing', error);
    const temporary = mkdtempSync(temporaryPath(join(tmpdir(), 'velkor-desktop')));
    process.once('exit', () => rmSync(temporary, { recursive: true, force: true }));
    return temporary;
  }
}
