/*
 * Requires a minimum version of WSL whatever the version of the engine. A version that can't be
 * read fails the check just as an old one does, but with a text that asks the user to look it up.
 */
import type { CheckResult } from '@velkor-desktop/api';
import { getWSLVersionData } from '../../platforms/windows/getWSLVersionData.ts';
import { isVersionAtLeast } from '../../versions/isVersionAtLeast.ts';
import { MemoizedBaseCheck } from '../MemoizedBaseCheck.ts';

const MINIMUM_VERSION = '1.2.5';

export class WSLVersionCheck extends MemoizedBaseCheck {
  readonly title = 'WSL Version';

  protected async executeImpl(): Promise<CheckResult> {
    // A failed read becomes an undefined version, so it ends in the branch below and doesn't
    // reject the check.
    const { wslVersion } = await getWSLVersionData().catch(() => ({ wslVersion: undefined }));
    if (!wslVersion) {
      return this.createFailureResult({
        description: `WSL version should be >= ${MINIMUM_VERSION}.`,
        docLinksDescription:
          "Call 'wsl --update' and 'wsl --version' in a terminal to check your wsl version.",
      });
    }
    // The minimum itself is enough: 1.2.5 passes, and 1.2.4 goes on to the failure that names both
    // versions.
    if (isVersionAtLeast(wslVersion, MINIMUM_VERSION)) return this.createSuccessfulResult();
    return this.createFailureResult({
      description: `Your WSL version is ${wslVersion} but it should be >= ${MINIMUM_VERSION}.`,
      docLinksDescription:
        "Call 'wsl --update' to update your WSL installation. If you do not have access to the Windows store you can run 'wsl --update --web-download'. If you still receive an error please contact your IT administator as 'Windows Store Applications' may have been disabled.",
    });
  }
}
