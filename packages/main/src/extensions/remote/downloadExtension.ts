/*
 * Brings one extension's folder in line with its OCI image. The image's digest is compared with
 * the one stored beside the installed files, and nothing is fetched when they are equal. Otherwise
 * the image is extracted into an installation folder, checked, given its digest file and only then
 * put in place, so the installed files aren't replaced by content that failed a check.
 */
import { existsSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { ImageDownloads } from '../../imageRegistry/ImageDownloads.ts';
import {
  extractImageDataFromImageName,
  extractRegistryServerFromImage,
} from '../../imageRegistry/ImageReferenceParts.ts';
import { RegistryClient } from '../../imageRegistry/RegistryClient.ts';
import { RemoteImages } from '../../imageRegistry/RemoteImages.ts';
import type { RemoteExtensionConfig } from '../../product/ProductConfiguration.ts';
import { InstallationFolder } from '../installation/InstallationFolder.ts';
import { refuseStrayLinks } from '../installation/refuseStrayLinks.ts';
import { findAuthEnvironment } from './findAuthEnvironment.ts';
import type { Login } from './parseArgs.ts';

/** Beside the extension's files: what identified the image that they are from. */
const DIGEST_FILENAME = '.digest';

interface DownloadOptions {
  /** Gets the extension's folder; it exists. */
  destination: string;
  auth?: Login;
  extension: RemoteExtensionConfig;
}

/** Fetches an extension from its registry, unless it is there already. */
export async function downloadExtension({ destination, auth, extension }: DownloadOptions): Promise<void> {
  const { name, oci } = extension;
  const server = extractRegistryServerFromImage(oci);
  // A login from the arguments wins; the environment is searched only without one, and half a
  // login there throws before any request.
  const login = auth ?? findAuthEnvironment(server);
  if (login) console.debug(`Configuring registry ${server}`);
  const credentials = {
    getAuthconfigForServer: () =>
      login && { username: login.username, password: login.secret, serveraddress: server },
    isInsecure: () => false,
  };
  const client = new RegistryClient(credentials, { proxy: undefined, isEnabled: () => false });
  const images = new RemoteImages(client, { platform: process.platform, architecture: process.arch });

  const place = join(destination, name);
  const digest = await findDigest(images, extension);
  // A missing or unreadable digest file gives undefined, which equals no digest, so the extension
  // is fetched.
  const cached = await readFile(join(place, DIGEST_FILENAME), 'utf-8').catch(() => undefined);
  if (cached === digest) {
    // Of a `sha256:` digest this shows the prefix of 7 characters and 11 hex digits.
    console.log(`cache hit for ${name} ${digest.slice(0, 18)}`);
    return;
  }

  const folder = await InstallationFolder.create(destination);
  try {
    await new ImageDownloads(client, images).downloadAndExtractImage(oci, folder.image, ({ message }) =>
      console.log(message),
    );
    const content = join(folder.image, 'extension');
    if (!existsSync(join(content, 'package.json'))) {
      throw malformed(name, 'the OCI image should contains a "package.json" file in the extension folder');
    }
    await refuseStrayLinks(content);
    // Written before the move, so that files and digest arrive together and a later run can rely
    // on the comparison above.
    await writeFile(join(content, DIGEST_FILENAME), digest);
    if (existsSync(place)) console.log(`invalid digest for ${name}, cleanup ${place}`);
    await folder.putInPlace(content, place);
  } finally {
    await folder.dispose();
  }
}

async function findDigest(images: RemoteImages, { name, oci }: RemoteExtensionConfig): Promise<string> {
  const { tag } = extractImageDataFromImageName(oci);
  // A tag can't contain a colon, so this is a digest that the reference is pinned to, and no
  // manifest has to be requested.
  if (tag.includes(':')) return tag;
  const { config } = await images.getManifestFromImageName(oci);
  if (!config) throw malformed(name, 'the OCI image manifest should contains a "config" field');
  if (!config.digest) throw malformed(name, 'the OCI image manifest should contains a "config.digest" field');
  return config.digest;
}

function malformed(name: string, reason: string): Error {
  return new Error(`extension ${name} has malformed content: ${reason}`);
}
