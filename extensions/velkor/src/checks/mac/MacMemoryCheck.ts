/*
 * Passes when the computer's total memory, not the free part of it, reaches the minimum.
 */
import { totalmem } from 'node:os';
import type { CheckResult } from '@velkor-desktop/api';
import { BaseCheck } from '../BaseCheck.ts';

/**
 * In bytes, as totalmem() gives them: 4,294,967,296.
 */
const REQUIRED_MEM = 4 * 2 ** 30;

export class MacMemoryCheck extends BaseCheck {
  readonly title = 'RAM';

  async execute(): Promise<CheckResult> {
    if (totalmem() >= REQUIRED_MEM) return this.createSuccessfulResult();
    return this.createFailureResult({ description: 'You need at least 4GB to install Velkor.' });
  }
}
