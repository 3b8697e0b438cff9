import { mkdir } from 'node:fs/promises';
import { refusePlaceholder } from '@velkor-desktop/core-api/refusePlaceholder';
import { getReleasesAddress } from '@velkor-desktop/tool-installer/getReleasesAddress';
import type { VelkorJsonSchema } from '../installer/VelkorJsonSchema.ts';
import { downloadAirGapBinaries } from './downloadAirGapBinaries.ts';
import { downloadInstallers } from './downloadInstallers.ts';
import { getArtifactsToDownload } from './getArtifactsToDownload.ts';

export interface EngineSources {
  /** The address of its project on GitHub. */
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
  /** The address of GitHub's API. */
  gitHub?: string;
  airgapSupport: boolean;
}

/** Fetches what the extension needs to install the engine. An application is built with it for its own system. */
export async function downloadBinaries(
  shipped: VelkorJsonSchema,
  { engineRepository, machineImages }: EngineSources,
  { system, folder, githubToken, gitHub = 'https://api.github.com', airgapSupport }: DownloadOptions,
): Promise<void> {
  const artifacts = getArtifactsToDownload(shipped, system);
  if (artifacts.length > 0) refusePlaceholder(engineRepository);
  if (airgapSupport) refusePlaceholder(machineImages);
  await mkdir(folder, { recursive: true });
  const address = getReleasesAddress(gitHub);
  const releases = `${address}/repos${new URL(engineRepository).pathname}`;
  // The token is for GitHub, not for a server that a company has in its place.
  await downloadInstallers(artifacts, folder, releases, address === gitHub ? githubToken : undefined);
  if (airgapSupport) await downloadAirGapBinaries(artifacts, system, folder, machineImages);
}
