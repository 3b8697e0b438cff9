import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { errorCode } from '../errors/errorCode.ts';

/** Reads the one setting that counts before there are any services. */
export async function readShowTrayIcon(configurationFolder: string): Promise<boolean> {
  try {
    const settings: unknown = JSON.parse(await readFile(join(configurationFolder, 'settings.json'), 'utf-8'));
    const values = new Map(Object.entries(Object(settings)));
    return values.get('preferences.ShowTrayIcon') !== false;
  } catch (error: unknown) {
    // The registry of settings mends such a file, and tells the user.
    if (errorCode(error) !== 'ENOENT') console.warn('Unable to read whether to show the tray icon', error);
    return true;
  }
}
