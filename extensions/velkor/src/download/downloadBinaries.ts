import { mkdir } from 'node:fs/promises';
import { getReleasesAddress } from '@velkor-desktop/tool-installer/getReleasesAddress';
import type { VelkorJsonSchema } from '../installer/VelkorJsonSchema.ts';
import { downloadAirGapBinaries } from './downloadAirGapBinaries.ts';
import { downloadInstallers } from './downloadInstallers.ts';
import { getArtifactsToDownload } from './getArtifactsToDownload.ts';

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
  airgapSupport: boolean;
}

/** Fetches what the extension needs to install the engine. An application is built with it for its own system. */
export async function downloadBinaries(
  shipped: VelkorJsonSchema,
  { engineRepository, machineImages }: EngineSources,
  { system, folder, githubToken, airgapSupport }: DownloadOptions,
): Promise<void> {
  const artifacts = getArtifactsToDownload(shipped, system);
  await mkdir(folder, { recursive: true });
  const releases = `${getReleasesAddress('https://api.github.com')}/repos/${engineRepository}`;
  await downloadInstallers(artifacts, folder, releases, githubToken);
  if (airgapSupport) await downloadAirGapBinaries(artifacts, system, folder, machineImages);
}
