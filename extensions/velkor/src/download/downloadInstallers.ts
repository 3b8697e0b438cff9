/*
 * Finds each installer in the GitHub release of its tag, reads its checksum from the `shasums`
 * asset of the same release and hands both to downloadAndCheckSha. The artifacts are handled one
 * after another, and the first failure ends the run but leaves earlier files in place. The
 * checksums are requested even if the installer is already there.
 */
import { join } from 'node:path';
import { sendRequest } from '@velkor-desktop/tool-installer/sendRequest';
import { downloadAndCheckSha } from './downloadAndCheckSha.ts';
import type { Artifact } from './getArtifactsToDownload.ts';

interface Release {
  assets: { id: number; name: string; browser_download_url: string }[];
}

/** Fetches the engine's installers from its releases on GitHub. With a token GitHub answers more often. */
export async function downloadInstallers(
  artifacts: readonly Artifact[],
  folder: string,
  /** Of the project, in GitHub's API. */
  address: string,
  token?: string,
): Promise<void> {
  // The headers come after the spread options, so a caller can add a signal but not replace them.
  // Without a token no authorization is sent.
  const get = (path: string, accept: string, options?: RequestInit): Promise<Response> =>
    sendRequest(`${address}/releases/${path}`, {
      ...options,
      headers: { accept, ...(token && { authorization: `Bearer ${token}` }) },
    });
  // With this type GitHub answers with the asset's bytes instead of a JSON description.
  const open = ({ id }: { id: number }, options?: RequestInit): Promise<Response> =>
    get(`assets/${id}`, 'application/octet-stream', options);
  for (const { tagVersion, artifactName, downloadName } of artifacts) {
    const response = await get(`tags/${tagVersion}`, 'application/vnd.github+json');
    const { assets }: Release = JSON.parse(await response.text());
    const installer = assets.find(({ name }) => name === artifactName);
    if (!installer) throw new Error(`Can't find artifact ${artifactName} for ${tagVersion}`);
    const list = assets.find(({ name }) => name === 'shasums');
    if (!list) throw new Error(`Can't find shasums asset for ${tagVersion}`);
    const checksums = await (await open(list)).text();
    const sha256 = findChecksum(checksums, artifactName);
    if (!sha256) throw new Error(`Can't find SHA256 sum for ${artifactName} in:\n${checksums}`);
    const source = `artifact from ${installer.browser_download_url}`;
    await downloadAndCheckSha(join(folder, downloadName), sha256, source, signal =>
      open(installer, { signal }),
    );
  }
}

/** Each line has a checksum and the name of its file. */
function findChecksum(list: string, name: string): string | undefined {
  // `ab12 *velkor.msi` becomes `ab12` and `velkor.msi`: the pattern also takes the star before a
  // name, and trimming drops a carriage return. An empty line has no second part and matches no
  // name.
  const lines = list.split('\n').map(line => line.trim().split(/\s+\*?/));
  return lines.find(([, file]) => file === name)?.[0];
}
