import type { CheckResult, CheckResultFixCommand, CheckResultLink, InstallCheck } from '@velkor-desktop/api';

/** What is wrong, and what the user can do about it. */
export interface FailureObject {
  description: string;
  /** A failure that is a warning doesn't stop the installation. */
  severity?: 'warning' | 'error';
  docLinksDescription?: string;
  docLinks?: CheckResultLink;
  fixCommand?: CheckResultFixCommand;
}

/** Finds out whether the system is ready for the engine. */
export abstract class BaseCheck implements InstallCheck {
  abstract readonly title: string;

  abstract execute(): Promise<CheckResult>;

  protected createFailureResult({ docLinks, ...failure }: FailureObject): CheckResult {
    return { successful: false, ...failure, ...(docLinks && { docLinks: [docLinks] }) };
  }

  protected createSuccessfulResult(): CheckResult {
    return { successful: true };
  }
}
