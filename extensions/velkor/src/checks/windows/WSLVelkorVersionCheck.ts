/*
 * Tells when the installed WSL is too old for a given version of Velkor. Versions below the first
 * demanding one pass without WSL being asked; for the others the WSL version is read and compared
 * with a minimum. A WSL version that can't be read or parsed passes as well, so a failure means a
 * known version that is too low.
 */
import type { CheckResult } from '@velkor-desktop/api';
import { getBundledVelkorVersion } from '../../installer/bundledVelkor.ts';
import { getWSLVersionData } from '../../platforms/windows/getWSLVersionData.ts';
import { isVersionAtLeast } from '../../versions/isVersionAtLeast.ts';
import { parseVersion } from '../../versions/parseVersion.ts';
import { BaseCheck } from '../BaseCheck.ts';

/** Its pre-releases need the newer WSL, too. */
const FIRST_DEMANDING_VERSION = '6.0.0-0';
const MINIMUM_WSL_VERSION_FOR_VELKOR_6 = '2.7.5';

/** Whether the installed WSL can run the machines of an engine. Others tell when there is no WSL. */
export class WSLVelkorVersionCheck extends BaseCheck {
  readonly title = 'WSL Version for Velkor';

  /** For the engine that comes with the application. */
  execute(): Promise<CheckResult> {
    return this.executeFor(getBundledVelkorVersion());
  }

  async executeFor(velkorVersion: string): Promise<CheckResult> {
    // The suffix "-0" is the lowest pre-release in semantic versioning: 5.9.0 passes here, while
    // 6.0.0-rc.1 goes on to the question about WSL.
    if (!isVersionAtLeast(velkorVersion, FIRST_DEMANDING_VERSION)) return this.createSuccessfulResult();
    const wslVersion = await this.#getWSLVersion();
    const isUnknown = parseVersion(wslVersion) === null;
    // The unknown case covers a failed read and text that is no version, and is tested first. Of
    // the known ones, 2.7.5 passes and 2.7.4 fails.
    if (isUnknown || isVersionAtLeast(wslVersion, MINIMUM_WSL_VERSION_FOR_VELKOR_6)) {
      return this.createSuccessfulResult();
    }
    return this.createFailureResult({
      description: `Velkor ${velkorVersion} requires WSL ${MINIMUM_WSL_VERSION_FOR_VELKOR_6} or later, but WSL ${wslVersion} is installed. WSL machines will fail to start or to run containers.`,
      docLinksDescription:
        "Run 'wsl --update' in a terminal to update WSL. If you do not have access to the Microsoft Store, run 'wsl --update --web-download'. Otherwise, use the Hyper-V provider or an older Velkor version.",
    });
  }

  async #getWSLVersion(): Promise<string | undefined> {
    try {
      return (await getWSLVersionData()).wslVersion;
    } catch (error: unknown) {
      console.debug('Unable to read the WSL version', error);
      return undefined;
    }
  }
}
