/*
 * Passes when Node.js reports at least two logical CPU cores, and otherwise fails with a message
 * that names the minimum.
 */
import { cpus } from 'node:os';
import type { CheckResult } from '@velkor-desktop/api';
import { BaseCheck } from '../BaseCheck.ts';

const MIN_CPU_NUMBER = 2;

export class MacCPUCheck extends BaseCheck {
  readonly title = 'CPU';

  async execute(): Promise<CheckResult> {
    if (cpus().length >= MIN_CPU_NUMBER) return this.createSuccessfulResult();
    const description = `You need to have at least ${MIN_CPU_NUMBER} CPU cores to install velkor.`;
    return this.createFailureResult({ description });
  }
}
