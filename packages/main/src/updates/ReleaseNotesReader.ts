/*
 * Looks for release notes in a fixed order and stops at the first hit. For the page's own display,
 * these are the product's configuration, a JSON file on the web site and then the address of the
 * release. For the browser, it is the configured address, the blog page and then the release. Both
 * paths share the helpers that build addresses and make requests.
 */
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { ReleaseNotesInfo } from '@velkor-desktop/core-api/release-notes';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { z } from 'zod';
import { ShellType } from '../host/ShellType.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';

/**
 * In milliseconds, for one request; a lookup that makes two can take twice as long.
 */
const FETCH_TIMEOUT = 30_000;

/**
 * Every field may be missing, but one of a wrong type makes parse throw, and getReleaseNotes then
 * rejects.
 */
const ReleaseNotesSchema = z.object({
  image: z.string().optional(),
  blog: z.string().optional(),
  title: z.string().optional(),
  summary: z.string().optional(),
});

/** Finds what is new in a version: in the product itself, on its web site or beside its source code. */
@injectable()
export class ReleaseNotesReader {
  constructor(
    @inject(ShellType) private readonly shell: Pick<Shell, 'app'>,
    @inject(ExternalLinks) private readonly links: Pick<ExternalLinks, 'openTrusted'>,
    @inject(ProductConfiguration)
    private readonly product: Pick<ProductConfiguration, 'releaseNotes' | 'repository' | 'website'>,
  ) {}

  /** Of the running version. */
  async getReleaseNotes(): Promise<ReleaseNotesInfo> {
    const { url, ...notes } = this.product.releaseNotes;
    // The product's own notes count only when complete: one empty field sends the search to the
    // web site.
    if (url && Object.values(notes).every(Boolean)) {
      return { releaseNotesAvailable: true, notesURL: url, notes };
    }
    const version = this.shell.app.getVersion();
    const published = await request(`${this.product.website}/release-notes/${minorOf(version)}.json`);
    if (published.ok) {
      return {
        releaseNotesAvailable: true,
        notesURL: this.#blogOf(version),
        notes: ReleaseNotesSchema.parse(await published.json()),
      };
    }
    const release = this.#releaseOf(version);
    const { ok } = await request(release);
    // An error status gives an empty address, whereas a request that fails altogether rejects.
    return { releaseNotesAvailable: false, notesURL: ok ? release : '' };
  }

  /** Shows them in the user's browser. */
  async openReleaseNotes(version: string): Promise<void> {
    try {
      await this.links.openTrusted(this.product.releaseNotes.url || (await this.#findPage(version)));
    } catch (error: unknown) {
      console.error(`Unable to open the release notes of ${version}`, error);
    }
  }

  /**
   * The blog page must answer exactly 200. Otherwise, or when the request fails, the release
   * address is returned without a check.
   */
  async #findPage(version: string): Promise<string> {
    const blog = this.#blogOf(version);
    try {
      if ((await request(blog)).status === 200) return blog;
    } catch (error: unknown) {
      console.warn(error);
    }
    return this.#releaseOf(version);
  }

  #blogOf(version: string): string {
    return `${this.product.website}/blog/velkor-desktop-release-${minorOf(version)}`;
  }

  #releaseOf(version: string): string {
    return `${this.product.repository}/releases/tag/v${version}`;
  }
}

/**
 * Both 1.2.3 and 1.2.9 give 1.2, so patch versions share their notes.
 */
function minorOf(version: string): string {
  return version.split('.').slice(0, 2).join('.');
}

/**
 * An error status such as 404 is a normal result, which callers must look at. Only a failed or
 * timed-out request throws, with the address added and the cause kept.
 */
async function request(address: string): Promise<Response> {
  try {
    return await fetch(address, { signal: AbortSignal.timeout(FETCH_TIMEOUT) });
  } catch (cause: unknown) {
    throw new Error(`Unable to look for release notes at ${address}: ${messageOf(cause)}`, { cause });
  }
}
