import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { env } from '@velkor-desktop/api';
import { appConfigDir, appHomeDir } from '../engine/engineFolders.ts';
import type { InstalledVelkor } from '../engine/VelkorBinary.ts';
import { isVelkor5OrLater } from '../versions/engineFeatures.ts';

/** Whether there are files of machines that the engine of this version has no use for any more. */
export function shouldNotifyQemuMachinesWithV5({ version }: InstalledVelkor): boolean {
  if (!env.isMac || !isVelkor5OrLater(version)) return false;
  return [appHomeDir(), appConfigDir()].some(folder => existsSync(join(folder, 'machine', 'qemu')));
}
