/*
 * Reads manifests, labels, tags and search results directly from registries over HTTP. Work on an
 * image starts with `open` of the client, and the access that it gives carries the login and one
 * size limit through the requests that follow. A name leads to a manifest at once or by way of an
 * index, from which the entry for the host's platform is picked. The update check builds on this:
 * it compares digests first, and asks for the local version only when they differ.
 */
import { createHash } from 'node:crypto';
import {
  DEFAULT_REGISTRY,
  type ImageSearchOptions,
  type ImageSearchResult,
  type ImageTagsListOptions,
} from '@velkor-desktop/core-api/image-registry';
import type { ImageUpdateStatus } from '@velkor-desktop/core-api/image-update';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { SizeLimit } from '@velkor-desktop/system/SizeLimit';
import { z } from 'zod';
import type { Host } from '../host/Host.ts';
import { DigestCheck } from './DigestCheck.ts';
import { DEFAULT_REGISTRY_API_HOST } from './dockerHub.ts';
import { findBestManifest } from './findBestManifest.ts';
import { extractImageDataFromImageName } from './ImageReferenceParts.ts';
import { type Manifest, ManifestSchema, MediaType } from './Manifest.ts';
import {
  type ImageAccess,
  type RegistryClient,
  readAnswer,
  requireSuccess,
  withScheme,
} from './RegistryClient.ts';

export const DANGLING_IMAGE_MESSAGE = 'Image is dangling and cannot be checked for updates';

const NO_ACCESS = 'Unable to get access';

/**
 * Sent as the `Accept` header. The types of indexes have to be among them, or a registry may
 * choose an image by itself or refuse to answer.
 */
const MANIFEST_TYPES = [
  MediaType.ociManifest,
  MediaType.dockerManifest,
  'application/vnd.docker.distribution.manifest.v1+prettyjws',
  'application/vnd.docker.distribution.manifest.v1+json',
  MediaType.dockerManifestList,
  MediaType.ociIndex,
].join(', ');

interface FoundManifest {
  manifest: Manifest;
  /**
   * The bytes as they arrived: a digest is taken over these, and JSON that is written anew could
   * differ in its spaces or order.
   */
  content: Uint8Array;
  /**
   * What the registry says in a header, so it may be missing.
   */
  digest?: string;
  /** Of the index that led to the manifest. */
  listDigest?: string;
}

/**
 * Both levels may be null or missing, as for an image without labels.
 */
const ConfigSchema = z.object({
  config: z.object({ Labels: z.record(z.string(), z.string()).nullish() }).nullish(),
});
const SearchSchema = z.object({
  results: z.array(
    z.object({
      name: z.string(),
      description: z.string().nullish(),
      star_count: z.number().optional(),
      is_official: z.boolean().optional(),
    }),
  ),
});
/**
 * Some registries answer null for a repository without tags, which is read as an empty page.
 */
const TagsSchema = z.object({ tags: z.array(z.string()).nullish() });

/** Tells of images in their registries; no engine is needed. */
export class RemoteImages {
  constructor(
    private readonly client: RegistryClient,
    private readonly host: Pick<Host, 'platform' | 'architecture'>,
  ) {}

  /** The image's manifest for this machine. */
  async getManifestFromImageName(image: string): Promise<Manifest> {
    return (await this.#findManifest(await this.client.open(image))).manifest;
  }

  /** The manifest for this machine of an image that is open already. */
  async getManifest(access: ImageAccess): Promise<Manifest> {
    return (await this.#findManifest(access)).manifest;
  }

  /**
   * For an image found through an index, `digest` is that of this machine's manifest and
   * `listDigest` that of the index; otherwise only `digest` is set.
   */
  async getDigestFromImageName(image: string): Promise<{ digest: string; listDigest?: string }> {
    const { digest, listDigest } = await this.#findManifest(
      await this.client.open(image, { likeEngines: true }),
    );
    if (!digest) throw new Error(`Registry did not return a digest for ${image}`);
    return { digest, listDigest };
  }

  /**
   * By this the registry has for good what the name stands for now: where there are images for several platforms, the list of
   * them. It is that of the content, since not every registry says it.
   */
  async findPermanentDigest(image: string): Promise<string> {
    const { tag } = extractImageDataFromImageName(image);
    // A tag can't contain a colon, so this is a digest such as `sha256:ab…`, which is permanent
    // already.
    if (tag.includes(':')) return tag;
    // Takes the manifest as the name gives it, without going on from an index to one platform.
    const { content } = await this.#fetchManifest(await this.client.open(image), tag);
    return `sha256:${createHash('sha256').update(content).digest('hex')}`;
  }

  /**
   * Goes from the manifest to the config blob that it names, and answers undefined when that has
   * no labels. Registries with an unverified certificate are refused, even where the user has
   * accepted them for engines.
   */
  async getImageConfigLabels(image: string): Promise<Record<string, string> | undefined> {
    const access = await this.client.open(image);
    const { config } = await this.getManifest(access);
    if (!config) throw new Error(`No config manifest found for ${image}`);
    if (!config.digest) throw new Error(`No digest found for config manifest for ${image}`);
    // Other artifacts can be stored as manifests too, with configs that aren't those of an image.
    // A missing type is refused as well.
    if (config.mediaType !== MediaType.ociConfig && config.mediaType !== MediaType.dockerConfig) {
      throw new Error(`Invalid media type for config manifest for ${image}`);
    }
    const response = await this.client.fetch(access, `blobs/${config.digest}`);
    const content = await readAnswer(response, access.limit);
    requireSuccess(response, NO_ACCESS);
    // The digest comes from the manifest, so the blob is compared with it before it is parsed.
    new DigestCheck(config.digest).update(content).finish();
    const document: unknown = JSON.parse(new TextDecoder().decode(content));
    return ConfigSchema.parse(document).config?.Labels ?? undefined;
  }

  /**
   * Whether the registry has a newer version than the one with the local digests, which must be from there: one that was built
   * here and never pushed would be lost. Unless the engine has digests only of what was pulled or pushed, the registry is
   * asked for it, which may have deleted it. Never fails.
   */
  async checkImageUpdateStatus(
    image: string,
    tag: string,
    localDigests: string[],
    areFromRegistry = false,
  ): Promise<ImageUpdateStatus> {
    if (tag.startsWith('sha256:') || image.includes('@sha256:')) {
      return current('skipped', 'Immutable digest-based image reference cannot be updated');
    }
    if (image.includes('<none>') || tag === '<none>') return current('skipped', DANGLING_IMAGE_MESSAGE);

    try {
      const { digest, listDigest } = await this.getDigestFromImageName(image);
      // Where there is an index, its digest is the one that has to match, not that of the
      // platform's manifest.
      const remote = listDigest ?? digest;
      // Local digests look like `registry/app@sha256:ab…` while the remote one is `sha256:ab…`, so
      // the ends are compared.
      if (localDigests.some(local => local.endsWith(remote))) {
        return current('normal', 'Image is already the latest version');
      }
      if (!(await this.#hasVersion(image, localDigests, areFromRegistry))) {
        return current(
          'error',
          'The registry does not have the version that is here, which may have been built here. Pull the image to replace it',
        );
      }
      const message = 'A new version is available';
      // `remoteDigest` is that of this machine's manifest, even when the comparison was with the
      // index.
      return { status: 'normal', updateAvailable: true, remoteDigest: digest, message };
    } catch (error: unknown) {
      // Looked at only after a failure: an image at `localhost:5000/app` is checked like others as
      // long as its registry answers.
      if (/^localhost[/:]/.test(image) || tag === 'local') {
        return current('skipped', 'Image is detected as local and cannot be updated from a remote registry');
      }
      return current('error', messageOf(error));
    }
  }

  async searchImages({
    registry = DEFAULT_REGISTRY,
    query,
    limit = 25,
  }: ImageSearchOptions): Promise<ImageSearchResult[]> {
    const address = withScheme(registry === DEFAULT_REGISTRY ? DEFAULT_REGISTRY_API_HOST : registry);
    try {
      const search = new URLSearchParams({ q: query, n: String(limit) });
      const response = await this.client.request(`${address}/v1/search?${search}`);
      const { results } = SearchSchema.parse(await readJson(response));
      // The schema lets null pass for a description, while the result has undefined for it.
      return results.map(result => ({ ...result, description: result.description ?? undefined }));
    } catch (error: unknown) {
      throw new Error(`searching images. ${error}`, { cause: error });
    }
  }

  async listImageTags({ image }: ImageTagsListOptions): Promise<string[]> {
    const access = await this.client.open(image, { likeEngines: true });
    // A set, since pages may overlap; its size also shows whether a page brought something new.
    const found = new Set<string>();
    try {
      // The empty query asks for the first page, and undefined ends the loop.
      let query: string | undefined = '';
      while (query !== undefined) {
        const response = await this.client.fetch(access, `tags/list${query}`);
        const { size } = found;
        for (const tag of TagsSchema.parse(await readJson(response, access.limit)).tags ?? []) found.add(tag);
        // A page without new tags is the last one, whatever it links to. If a registry ignores the
        // query and sends `a, b` twice, the size stays at 2 and the loop ends.
        query = found.size > size ? findNextPage(response) : undefined;
      }
      return [...found];
    } catch (error: unknown) {
      throw new Error(`getting tags of image ${image}. ${error}`, { cause: error });
    }
  }

  /**
   * Looks for a local digest that belongs to this registry and repository and that the registry
   * still has. Without digests the answer is false.
   */
  async #hasVersion(image: string, digests: string[], areFromRegistry: boolean): Promise<boolean> {
    const access = await this.client.open(image, { likeEngines: true });
    const { registry, name } = access.parts;
    for (const digest of digests) {
      const parts = extractImageDataFromImageName(digest);
      // Both sides are compared as parsed parts, so different spellings of one name don't matter
      // if they parse alike.
      if (parts.registry !== registry || parts.name !== name) continue;
      if (areFromRegistry) return true;
      const headers = { Accept: MANIFEST_TYPES };
      const response = await this.client.fetch(access, `manifests/${parts.tag}`, { headers });
      // The status is enough, so the manifest itself isn't read.
      await response.body?.cancel();
      // Only a 404 means that this version is gone, and the next digest gets its turn. Other
      // failures are thrown, so that a refused login isn't taken for a missing version.
      if (response.status === 404) continue;
      requireSuccess(response, NO_ACCESS);
      return true;
    }
    return false;
  }

  async #findManifest(access: ImageAccess): Promise<FoundManifest> {
    const found = await this.#fetchManifest(access, access.parts.tag);
    const { schemaVersion, mediaType, manifests } = found.manifest;
    // An index may leave out its media type, so having `manifests` is enough to be one.
    const isIndex =
      mediaType === MediaType.ociIndex || mediaType === MediaType.dockerManifestList || manifests;
    if (schemaVersion !== 2 || !isIndex) return found;

    // Whatever isn't arm64 is treated as amd64.
    const architecture = this.host.architecture === 'arm64' ? 'arm64' : 'amd64';
    // Registries say `windows` where Node.js says `win32`; platforms that aren't listed here get
    // Linux images.
    const os = { darwin: 'darwin', win32: 'windows' }[String(this.host.platform)] ?? 'linux';
    // Entries that lead to something else, such as another index, or that don't state their type
    // are left out.
    const images = (manifests ?? []).filter(
      entry => entry.mediaType === MediaType.ociManifest || entry.mediaType === MediaType.dockerManifest,
    );
    const best = findBestManifest(images, architecture, os);
    if (!best) {
      throw new Error(
        `Unable to find a manifest corresponding to the platform os/architecture ${os}/${architecture}`,
      );
    }
    // The spread brings the digest of the chosen manifest, and `found.digest` is kept beside it as
    // that of the index.
    return { ...(await this.#fetchManifest(access, best.digest)), listDigest: found.digest };
  }

  async #fetchManifest(access: ImageAccess, reference: string): Promise<FoundManifest> {
    const headers = { Accept: MANIFEST_TYPES };
    const response = await this.client.fetch(access, `manifests/${reference}`, { headers });
    const content = await readAnswer(response, access.limit);
    requireSuccess(response, NO_ACCESS);
    // Only a digest says what the content must be; what a tag stands for can change, so there is
    // nothing to compare with.
    if (reference.includes(':')) new DigestCheck(reference).update(content).finish();
    const manifest = ManifestSchema.parse(parseAnswer(content));
    return { manifest, content, digest: response.headers.get('docker-content-digest') ?? undefined };
  }
}

/** The query with which a registry goes on; it has no say in where the token is sent. */
function findNextPage({ headers, url }: Response): string | undefined {
  const [, next] = /<([^>]*)>;\s*rel="?next"?/.exec(headers.get('link') ?? '') ?? [];
  // A relative link is resolved against the address of the answer, then all but its query is
  // dropped: `</v2/app/tags/list?n=2&last=b>; rel="next"` gives `?n=2&last=b`.
  return next === undefined ? undefined : new URL(next, url).search;
}

/**
 * For results that offer no update, also when it isn't known whether there is one; the status and
 * the message tell these apart.
 */
function current(status: ImageUpdateStatus['status'], message: string): ImageUpdateStatus {
  return { status, updateAvailable: false, message };
}

async function readJson(response: Response, limit?: SizeLimit): Promise<unknown> {
  const content = await readAnswer(response, limit);
  // Comes before the parsing, so that an error page is reported by its status and not as an
  // invalid registry.
  requireSuccess(response);
  return parseAnswer(content);
}

/** A website answers with a page, whatever it is asked for. */
function parseAnswer(content: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(content));
  } catch (cause: unknown) {
    throw new Error('Not a valid registry.', { cause });
  }
}
