import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';

const SNAP = '/snap/bin/chromium';

/** Where a browser keeps its part of the application's data: as a snap it can't reach hidden folders, such as the given one. */
export function getBrowserFolder(browser: string, folder: string): string {
  // Ubuntu also has a script of that name, which starts the snap.
  const isSnap = browser === SNAP || (basename(browser) === 'chromium-browser' && existsSync(SNAP));
  if (!isSnap) return folder;
  const id = createHash('sha256').update(folder).digest('hex').slice(0, 16);
  return join(homedir(), 'snap', 'chromium', 'common', `velkor-desktop-${id}`);
}
