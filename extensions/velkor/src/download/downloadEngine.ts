import { mkdir } from 'node:fs/promises';
import { getReleasesAddress } from '@velkor-desktop/tool-installer/getReleasesAddress';
import type { ShippedVersions } from '../installer/ShippedVersions.ts';
import { downloadInstallers } from './downloadInstallers.ts';
import { downloadMachineImages } from './downloadMachineImages.ts';
import { listShippedEngines } from './listShippedEngines.ts';

export interface EngineSources {
  /** On GitHub: the owner, a slash and the name. */
  engineRepository: string;
  /** In the API of their registry. */
  machineImages: string;
}

interface DownloadOptions {
  /** As Node.js names it. */
  system: string;
  /** Gets the files. */
  folder: string;
  githubToken?: string;
  withMachineImages: boolean;
}

/** Fetches what the extension needs to install the engine. An application is built with it for its own system. */
export async function downloadEngine(
  shipped: ShippedVersions,
  { engineRepository, machineImages }: EngineSources,
  { system, folder, githubToken, withMachineImages }: DownloadOptions,
): Promise<void> {
  const engines = listShippedEngines(shipped, system);
  await mkdir(folder, { recursive: true });
  const releases = `${getReleasesAddress('https://api.github.com')}/repos/${engineRepository}`;
  await downloadInstallers(engines, folder, releases, githubToken);
  if (withMachineImages) await downloadMachineImages(engines, system, folder, machineImages);
}
