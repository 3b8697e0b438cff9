/*
 * Compares the kernel's version, which release() gives, with the minimum and fails below it.
 */
import { release } from 'node:os';
import type { CheckResult } from '@velkor-desktop/api';
import { isVersionAtLeast } from '../../versions/isVersionAtLeast.ts';
import { BaseCheck } from '../BaseCheck.ts';

/** The kernel's, in macOS Catalina. */
const MINIMUM_VERSION = '19.0.0';

export class MacVersionCheck extends BaseCheck {
  readonly title = 'macOS Version';

  async execute(): Promise<CheckResult> {
    // Kernel 19.6.0 passes and 18.7.0 fails. These aren't the version numbers that macOS shows to
    // its users.
    if (isVersionAtLeast(release(), MINIMUM_VERSION)) return this.createSuccessfulResult();
    const description = 'To be able to install velkor you need to update to macOS Catalina.';
    return this.createFailureResult({ description });
  }
}
