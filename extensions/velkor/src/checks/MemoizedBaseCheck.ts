import type { CheckResult } from '@velkor-desktop/api';
import { BaseCheck } from './BaseCheck.ts';

/**
 * A check whose success can't change while the application runs. A failure can: the user mends it, or a program only hasn't
 * answered.
 */
export abstract class MemoizedBaseCheck extends BaseCheck {
  #result: Promise<CheckResult> | undefined;

  protected abstract executeImpl(): Promise<CheckResult>;

  async execute(): Promise<CheckResult> {
    this.#result ??= this.executeImpl();
    const asked = this.#result;
    let isKept = false;
    try {
      const result = await asked;
      isKept = result.successful;
      return result;
    } finally {
      if (!isKept && this.#result === asked) this.#result = undefined;
    }
  }
}
