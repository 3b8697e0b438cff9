/*
 * Compares the build number in the system's release text with the lowest build that will do for
 * WSL2, and fails with one text for a foreign release and another for an old build.
 */
import { release } from 'node:os';
import type { CheckResult } from '@velkor-desktop/api';
import { BaseCheck } from '../BaseCheck.ts';
import { WSL_REQUIREMENTS } from './documentation.ts';

/** Of Windows 10, version 21H1. */
const MIN_BUILD = 19043;

export class WinVersionCheck extends BaseCheck {
  readonly title = 'Windows Version';

  async execute(): Promise<CheckResult> {
    // Windows 11 says the same.
    const [, build] = /^10\.0\.(\d*)/.exec(release()) ?? [];
    // "10.0.19045" gives 19045 and passes; "10.0.18363" fails as too old. Without a match build is
    // undefined and Number makes it NaN, which is never >= anything, so "6.1.7601" fails too.
    if (Number(build) >= MIN_BUILD) return this.createSuccessfulResult();
    const description =
      build === undefined
        ? 'WSL2 works only on Windows 10 and newest OS'
        : `To be able to run WSL2 you need Windows 10 Build ${MIN_BUILD} or later.`;
    return this.createFailureResult({
      description,
      docLinksDescription: 'Learn about WSL requirements:',
      docLinks: WSL_REQUIREMENTS,
    });
  }
}
