import type { CheckResult } from '@velkor-desktop/api';
import { BaseCheck } from './BaseCheck.ts';

/** A check whose answer can't change while the application runs. */
export abstract class MemoizedBaseCheck extends BaseCheck {
  #result: Promise<CheckResult> | undefined;

  protected abstract executeImpl(): Promise<CheckResult>;

  /** What was checked has been changed. */
  protected forget(): void {
    this.#result = undefined;
  }

  async execute(): Promise<CheckResult> {
    this.#result ??= this.executeImpl();
    try {
      return await this.#result;
    } catch (error: unknown) {
      this.#result = undefined;
      throw error;
    }
  }
}
