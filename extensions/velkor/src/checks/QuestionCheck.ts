/*
 * Turns a yes-or-no question into a check: yes gives a success, which the base class keeps, and no
 * gives the one failure passed in.
 */
import type { CheckResult } from '@velkor-desktop/api';
import type { FailureObject } from './BaseCheck.ts';
import { MemoizedBaseCheck } from './MemoizedBaseCheck.ts';

/** Asks the system one thing, and fails in one way only. */
export class QuestionCheck extends MemoizedBaseCheck {
  constructor(
    readonly title: string,
    private readonly isMet: () => boolean | Promise<boolean>,
    private readonly failure: FailureObject,
  ) {
    super();
  }

  protected async executeImpl(): Promise<CheckResult> {
    // If the question throws, the error goes on to the caller.
    return (await this.isMet()) ? this.createSuccessfulResult() : this.createFailureResult(this.failure);
  }
}
