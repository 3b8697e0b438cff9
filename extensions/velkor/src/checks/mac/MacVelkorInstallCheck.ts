/*
 * Fails when Homebrew lists the engine and passes otherwise, whether Homebrew is missing or the
 * listing fails.
 */
import type { CheckResult } from '@velkor-desktop/api';
import { BaseCheck } from '../BaseCheck.ts';
import { BREW_DOCUMENTATION, hasHomebrew, listFormula } from './homebrew.ts';

/** An engine that Homebrew has installed is Homebrew's to update. */
export class MacVelkorInstallCheck extends BaseCheck {
  readonly title = 'Velkor Installation';

  async execute(): Promise<CheckResult> {
    // Both outcomes of the listing become a boolean, so an error counts as not listed. Without
    // Homebrew the listing isn't tried at all.
    const isListed =
      (await hasHomebrew()) &&
      (await listFormula('velkor').then(
        () => true,
        () => false,
      ));
    if (!isListed) return this.createSuccessfulResult();
    return this.createFailureResult({
      description:
        'You have velkor installed with "brew", run "brew update && brew upgrade velkor" to install new version',
      docLinks: BREW_DOCUMENTATION,
    });
  }
}
