/*
 * Lets an installed engine pass for Hyper-V only from version 5.2.0 on, by asking the binary for
 * its version.
 */
import type { CheckResult } from '@velkor-desktop/api';
import type { VelkorBinary } from '../../engine/VelkorBinary.ts';
import { isVersionAtLeast } from '../../versions/isVersionAtLeast.ts';
import { BaseCheck } from '../BaseCheck.ts';

const VELKOR_MINIMUM_VERSION_FOR_HYPERV = '5.2.0';

/** An engine that is still to be installed will be new enough. */
export class HyperVVelkorVersionCheck extends BaseCheck {
  readonly title = 'Minimum Velkor Version for Hyper-V';

  constructor(private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>) {
    super();
  }

  async execute(): Promise<CheckResult> {
    const installed = await this.velkorBinary.getBinaryInfo();
    // Without an installed engine there is no version to compare, and the check passes. Version
    // 5.2.0 itself is enough, while 5.1.2 fails with the message below.
    if (!installed || isVersionAtLeast(installed.version, VELKOR_MINIMUM_VERSION_FOR_HYPERV)) {
      return this.createSuccessfulResult();
    }
    const description = `Hyper-V is only supported with velkor version >= ${VELKOR_MINIMUM_VERSION_FOR_HYPERV}.`;
    return this.createFailureResult({ description });
  }
}
