import { authentication } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import * as z from 'zod/mini';
import type { ProgramSource } from './downloadReleaseAsset.ts';
import { getReleasesAddress } from './getReleasesAddress.ts';
import type { HostPlatform } from './HostPlatform.ts';
import { sendRequest } from './sendRequest.ts';
import type { ToolRelease } from './ToolRelease.ts';

const OFFERED_RELEASES = 5;
const ASSETS_PER_PAGE = 100;

const releasesSchema = z.array(
  z.object({ id: z.number(), name: z.nullish(z.string()), tag_name: z.string(), prerelease: z.boolean() }),
);
const assetsSchema = z.array(z.object({ id: z.number(), name: z.string() }));
type Asset = z.infer<typeof assetsSchema>[number];

/** The releases of a project on GitHub. Signed in there, the user may ask more often. */
export class GitHubReleases {
  readonly #address: string;
  #authorization: Record<string, string> | undefined;

  constructor(
    /** The owner, a slash and the name. */
    private readonly repository: string,
    private readonly gitHub = 'https://api.github.com',
  ) {
    this.#address = getReleasesAddress(gitHub);
  }

  /** The newest ones that are stable, in GitHub's order. */
  async grabLatestsReleasesMetadata(pageSize?: number): Promise<ToolRelease[]> {
    const list = await this.#getJson(pageSize ? `releases?per_page=${pageSize}` : 'releases');
    return releasesSchema
      .parse(list)
      .filter(({ prerelease }) => !prerelease)
      .slice(0, OFFERED_RELEASES)
      .map(({ id, name, tag_name: tag }) => ({ label: name ?? tag, tag, id }));
  }

  /** Finds the program among the release's files, and the checksum that lies beside it. */
  async findProgram(release: ToolRelease, name: string, { os, arch }: HostPlatform): Promise<ProgramSource> {
    const assets = await this.#listAssets(release.id);
    const program = assets.find(asset => asset.name === name);
    if (!program) throw new Error(`No asset found for ${os} and ${arch}`);
    const checksum = assets.find(asset => [`${name}.sha256`, `${name}.sha256sum`].includes(asset.name));
    return {
      open: signal => this.#openAsset(program, signal),
      readChecksum: async () => checksum && (await this.#openAsset(checksum)).text(),
    };
  }

  async #listAssets(releaseId: number): Promise<Asset[]> {
    const assets: Asset[] = [];
    for (let page = 1; ; page++) {
      const query = `per_page=${ASSETS_PER_PAGE}&page=${page}`;
      const found = assetsSchema.parse(await this.#getJson(`releases/${releaseId}/assets?${query}`));
      assets.push(...found);
      if (found.length < ASSETS_PER_PAGE) return assets;
    }
  }

  async #getJson(path: string): Promise<unknown> {
    const response = await this.#get(path, 'application/vnd.github+json');
    return response.json();
  }

  /** GitHub sends to another server for the content. `fetch` doesn't tell that one who the user is. */
  #openAsset({ id }: Asset, signal?: AbortSignal): Promise<Response> {
    return this.#get(`releases/assets/${id}`, 'application/octet-stream', signal);
  }

  async #get(path: string, accept: string, signal?: AbortSignal): Promise<Response> {
    // The login is for GitHub, not for a server that a company has in its place.
    this.#authorization ??= this.#address === this.gitHub ? await getAuthorization() : {};
    return sendRequest(`${this.#address}/repos/${this.repository}/${path}`, {
      headers: { ...this.#authorization, accept },
      ...(signal && { signal }),
    });
  }
}

/** Nothing when that couldn't be found out: everybody may read the releases. */
async function getAuthorization(): Promise<Record<string, string> | undefined> {
  try {
    const session = await authentication.getSession('github-authentication', []);
    return session ? { authorization: `Bearer ${session.accessToken}` } : {};
  } catch (error: unknown) {
    console.warn(`GitHub is asked without the user's account: ${messageOf(error)}`);
    return undefined;
  }
}
