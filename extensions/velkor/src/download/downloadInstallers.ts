import { join } from 'node:path';
import { sendRequest } from '@velkor-desktop/tool-installer/sendRequest';
import { fetchChecked } from './fetchChecked.ts';
import type { ShippedEngine } from './listShippedEngines.ts';

const CHECKSUMS = 'shasums';

interface Release {
  assets: { id: number; name: string }[];
}

/** Fetches the engine's installers from its releases on GitHub. With a token GitHub answers more often. */
export async function downloadInstallers(
  engines: readonly ShippedEngine[],
  folder: string,
  /** Of the project, in GitHub's API. */
  address: string,
  token?: string,
): Promise<void> {
  const get = (path: string, accept: string): Promise<Response> =>
    sendRequest(`${address}/releases/${path}`, {
      headers: { accept, ...(token && { authorization: `Bearer ${token}` }) },
    });
  for (const { tagVersion, artifactName, fileName } of engines) {
    const response = await get(`tags/${tagVersion}`, 'application/vnd.github+json');
    const { assets }: Release = JSON.parse(await response.text());
    const open = (name: string): Promise<Response> => {
      const asset = assets.find(candidate => candidate.name === name);
      if (!asset) throw new Error(`Can't find artifact ${name} for ${tagVersion}`);
      return get(`assets/${asset.id}`, 'application/octet-stream');
    };
    const checksums = await (await open(CHECKSUMS)).text();
    const sha256 = findChecksum(checksums, artifactName);
    if (!sha256) throw new Error(`Can't find SHA256 sum for ${artifactName} in:\n${checksums}`);
    await fetchChecked(join(folder, fileName), sha256, async () => open(artifactName));
  }
}

/** Each line has a checksum and the name of its file. */
function findChecksum(list: string, name: string): string | undefined {
  const lines = list.split('\n').map(line => line.trim().split(/\s+\*?/));
  return lines.find(([, file]) => file === name)?.[0];
}
