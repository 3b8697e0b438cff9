import type { ProgramSource } from '@velkor-desktop/tool-installer/downloadReleaseAsset';
import { GitHubReleases } from '@velkor-desktop/tool-installer/GitHubReleases';
import { getReleasesAddress } from '@velkor-desktop/tool-installer/getReleasesAddress';
import { getHostPlatform } from '@velkor-desktop/tool-installer/HostPlatform';
import { sendRequest } from '@velkor-desktop/tool-installer/sendRequest';
import type { ToolRelease } from '@velkor-desktop/tool-installer/ToolRelease';

const RELEASES_READ = 10;

/** Kubernetes lists its releases on GitHub, but has the programs on a server of its own. */
export class KubectlGitHubReleases {
  readonly #releases = new GitHubReleases('kubernetes/kubernetes');
  readonly #address = getReleasesAddress('https://dl.k8s.io');

  /** The highest version first: older ones are still mended, so that the newest release isn't always the highest. */
  async grabLatestsReleasesMetadata(): Promise<ToolRelease[]> {
    const releases = await this.#releases.grabLatestsReleasesMetadata(RELEASES_READ);
    return releases
      .map(release => ({ ...release, label: release.tag }))
      .toSorted((first, second) => second.tag.localeCompare(first.tag, 'en', { numeric: true }));
  }

  findProgram({ tag }: ToolRelease): ProgramSource {
    const { os, arch } = getHostPlatform({ x64: 'amd64' });
    const file = `kubectl${os === 'windows' ? '.exe' : ''}`;
    const url = `${this.#address}/release/${tag}/bin/${os}/${arch}/${file}`;
    return {
      open: signal => sendRequest(url, { signal }),
      readChecksum: async () => (await sendRequest(`${url}.sha256`)).text(),
    };
  }
}
