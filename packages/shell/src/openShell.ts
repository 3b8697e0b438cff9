import { join } from 'node:path';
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
  const folder = join(options.dataFolder, 'shell');
  if (process.versions.electron) return (await import('./electron/electronShell.ts')).electronShell(folder);
  const { BrowserShell } = await import('./browser/BrowserShell.ts');
  return BrowserShell.open({ ...options, dataFolder: folder });
}
