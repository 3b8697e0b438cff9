/*
 * Asks Homebrew for the formula and passes when the listing succeeds with nothing on stderr. A
 * listing that fails or writes to stderr leads to the failure at the end.
 */
import type { CheckResult } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { BaseCheck } from '../BaseCheck.ts';
import { BREW_DOCUMENTATION, hasHomebrew, listFormula } from './homebrew.ts';

/** Whether Homebrew has installed the program that runs machines on Apple's processors. */
export class MacKrunkitVelkorMachineCreationCheck extends BaseCheck {
  readonly title = 'Krunkit Installation';

  async execute(): Promise<CheckResult> {
    // Without Homebrew there is nothing to ask, and the check passes.
    if (!(await hasHomebrew())) return this.createSuccessfulResult();
    try {
      const { stderr } = await listFormula('krunkit');
      if (!stderr) return this.createSuccessfulResult();
    } catch (error: unknown) {
      // Logged here because the failure result below doesn't carry the cause.
      console.error(`Krunkit check failed with error: ${messageOf(error)}`);
    }
    return this.createFailureResult({
      description:
        'You have krunkit installed with "brew". Run "brew update && brew upgrade krunkit" to install new version',
      docLinks: BREW_DOCUMENTATION,
    });
  }
}
