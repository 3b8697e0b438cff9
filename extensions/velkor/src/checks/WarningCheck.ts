import type { CheckResult, InstallCheck } from '@velkor-desktop/api';
import { BaseCheck } from './BaseCheck.ts';

/** A check whose failure is a warning here, though it may be more elsewhere. */
export class WarningCheck extends BaseCheck {
  readonly title: string;

  constructor(private readonly delegate: InstallCheck) {
    super();
    this.title = delegate.title;
  }

  async init(): Promise<void> {
    await this.delegate.init?.();
  }

  async execute(): Promise<CheckResult> {
    const result = await this.delegate.execute();
    return result.successful ? result : { ...result, severity: 'warning' };
  }
}
