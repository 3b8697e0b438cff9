import type { CheckResult, InstallCheck } from '@velkor-desktop/api';
import { BaseCheck } from './BaseCheck.ts';

/** Several checks under one title. The first one that fails speaks for all. */
export class SequenceCheck extends BaseCheck {
  constructor(
    readonly title: string,
    private readonly checks: InstallCheck[],
  ) {
    super();
  }

  async init(): Promise<void> {
    for (const check of this.checks) await check.init?.();
  }

  async execute(): Promise<CheckResult> {
    for (const check of this.checks) {
      const result = await check.execute();
      if (!result.successful) return result;
    }
    return this.createSuccessfulResult();
  }
}
