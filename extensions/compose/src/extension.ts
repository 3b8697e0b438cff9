/*
 * Describes Compose to the general tool installer: its names, how to ask for its version, and
 * which file of a release fits this computer. `activate` hands this over as values and callbacks,
 * which the installer calls when it needs them. Beside that, it notes whether `velkor-compose` can
 * be run.
 */
import { commands, context, type ExtensionContext, navigation, process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { activateTool } from '@velkor-desktop/tool-installer/activateTool';
import { GitHubReleases } from '@velkor-desktop/tool-installer/GitHubReleases';
import { getHostPlatform } from '@velkor-desktop/tool-installer/HostPlatform';
import { product } from '../package.json';
import { parseVersion } from './parseVersion.ts';

export function activate(extensionContext: ExtensionContext): void {
  commands.registerCommand('compose.openComposeOnboarding', () => navigation.navigateToOnboarding());

  const releases = new GitHubReleases('docker/compose');
  const platform = getHostPlatform({ x64: 'x86_64', arm64: 'aarch64' });
  const ending = platform.os === 'windows' ? '.exe' : '';
  activateTool(extensionContext, {
    key: 'compose',
    name: 'docker-compose',
    displayName: 'Compose',
    description: product.composeDescription,
    versionArguments: ['--version', '--format=json'],
    parseVersion,
    getLatestReleases: () => releases.grabLatestsReleasesMetadata(),
    // On Linux with x64 this looks for `docker-compose-linux-x86_64`; on Windows `.exe` is added.
    findProgram: release =>
      releases.findProgram(release, `docker-compose-${platform.os}-${platform.arch}${ending}`, platform),
    noteMore: async () =>
      context.setValue('compose.isVelkorComposeInstalledSystemWide', await checkSystemWideVelkorCompose()),
  });
}

/** The other implementation, beside which the set-up offers nothing. */
async function checkSystemWideVelkorCompose(): Promise<boolean> {
  // Whatever goes wrong counts as absent and is merely logged, so a missing program doesn't make
  // `noteMore` fail.
  try {
    await askProgram(token => process.exec('velkor-compose', ['--version'], { token }));
    return true;
  } catch (error: unknown) {
    const text = 'Error trying to run the version on velkor-compose. Binary might not be there';
    console.debug(text, messageOf(error));
    return false;
  }
}
