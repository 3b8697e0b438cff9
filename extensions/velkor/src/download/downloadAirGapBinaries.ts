import { join } from 'node:path';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { sendRequest } from '@velkor-desktop/tool-installer/sendRequest';
import { downloadAndCheckSha } from './downloadAndCheckSha.ts';
import type { Artifact } from './getArtifactsToDownload.ts';

const MANIFESTS = 'application/vnd.oci.image.manifest.v1+json, application/vnd.oci.image.index.v1+json';

/** Of an index, which lists the manifests of images. */
interface ManifestsResponse {
  manifests: Manifest[];
}

interface Manifest {
  digest: string;
  annotations?: { disktype?: string };
  platform?: { os?: string; architecture?: string };
}

interface DiskImage {
  layers: { digest: string }[];
}

/** Fetches the disks from which machines start, for computers without a network. */
export async function downloadAirGapBinaries(
  artifacts: readonly Artifact[],
  system: string,
  folder: string,
  /** Of the images, in the API of their registry. */
  address: string,
): Promise<void> {
  const getManifest = async (reference: string): Promise<string> => {
    const url = `${address}/manifests/${reference}`;
    try {
      return await (await sendRequest(url, { headers: { accept: MANIFESTS } })).text();
    } catch (error: unknown) {
      throw new Error(`❌ Cannot get manifest for ${url}. ${messageOf(error)}`, { cause: error });
    }
  };
  const diskType = system === 'win32' ? 'wsl' : 'applehv';
  const disks: { processor: string; digest: string; source: string }[] = [];
  for (const { version, processor } of artifacts) {
    const tag = version.split('.', 2).join('.');
    const { manifests }: ManifestsResponse = JSON.parse(await getManifest(tag));
    const [name, architecture] = processor === 'arm64' ? ['arm64', 'aarch64'] : ['amd64', 'x86_64'];
    const image = manifests.find(
      ({ annotations, platform }) =>
        annotations?.disktype === diskType &&
        platform?.os === 'linux' &&
        platform.architecture === architecture,
    );
    if (!image) throw new Error(`❌ Cannot find ${name} manifest of the ${diskType} disk ${tag}`);
    const { layers }: DiskImage = JSON.parse(await getManifest(image.digest));
    const [disk] = layers;
    if (!disk) throw new Error(`The machine image ${tag} for ${diskType} and ${architecture} is empty`);
    disks.push({ processor, digest: disk.digest, source: `${address}/manifests/${tag} for ${name}` });
  }
  for (const { processor, digest, source } of disks) {
    const path = join(folder, `velkor-image-${processor}.zst`);
    const sha256 = digest.replace(/^sha256:/, '');
    await downloadAndCheckSha(path, sha256, source, signal =>
      sendRequest(`${address}/blobs/${digest}`, { signal }),
    );
  }
}
