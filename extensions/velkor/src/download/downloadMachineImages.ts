/*
 * Resolves each engine's version to a disk in an image registry, then downloads the disks through
 * fetchChecked. The way goes from a tag to an index, from there to the manifest of one disk image,
 * and from that to its first layer. All digests are looked up before the first download, so a
 * missing image fails before any disk is written.
 */
import { join } from 'node:path';
import { sendRequest } from '@velkor-desktop/tool-installer/sendRequest';
import { fetchChecked } from './fetchChecked.ts';
import type { ShippedEngine } from './listShippedEngines.ts';

const MANIFESTS = 'application/vnd.oci.image.manifest.v1+json, application/vnd.oci.image.index.v1+json';

interface Index {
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
export async function downloadMachineImages(
  engines: readonly ShippedEngine[],
  system: string,
  folder: string,
  /** Of the images, in the API of their registry. */
  address: string,
): Promise<void> {
  const getManifest = async (reference: string): Promise<string> => {
    const response = await sendRequest(`${address}/manifests/${reference}`, {
      headers: { accept: MANIFESTS },
    });
    return response.text();
  };
  const diskType = system === 'win32' ? 'wsl' : 'applehv';
  const disks: [fileName: string, digest: string][] = [];
  for (const { version, processor } of engines) {
    // `5.8.10` gives the tag `5.8`, as the limit of 2 drops the rest.
    const tag = version.split('.', 2).join('.');
    const { manifests }: Index = JSON.parse(await getManifest(tag));
    const architecture = processor === 'arm64' ? 'aarch64' : 'x86_64';
    // The optional access passes over entries that have no annotations or platform, such as
    // ordinary container images.
    const image = manifests.find(
      ({ annotations, platform }) =>
        annotations?.disktype === diskType &&
        platform?.os === 'linux' &&
        platform.architecture === architecture,
    );
    if (!image) throw new Error(`Cannot find a machine image ${tag} for ${diskType} and ${architecture}`);
    const { layers }: DiskImage = JSON.parse(await getManifest(image.digest));
    const [disk] = layers;
    if (!disk) throw new Error(`The machine image ${tag} for ${diskType} and ${architecture} is empty`);
    disks.push([`velkor-image-${processor}.zst`, disk.digest]);
  }
  for (const [fileName, digest] of disks) {
    // `sha256:ab12` becomes `ab12`, since fetchChecked compares bare hex, while the blob's address
    // needs the whole digest.
    const sha256 = digest.replace(/^sha256:/, '');
    await fetchChecked(join(folder, fileName), sha256, () => sendRequest(`${address}/blobs/${digest}`));
  }
}
