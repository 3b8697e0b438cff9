/*
 * Asks in order whether the user has the rights, whether Hyper-V is installed and whether it runs,
 * and answers with the first failure. A later question is put only when the earlier ones are
 * settled.
 */
import type { CheckResult } from '@velkor-desktop/api';
import type { HyperVPrep } from '../../platforms/windows/HyperVPrep.ts';
import type { PowerShellClient } from '../../platforms/windows/PowerShellClient.ts';
import { BaseCheck } from '../BaseCheck.ts';
import { SequenceCheck } from '../SequenceCheck.ts';
import type { WindowsChecks } from './createWindowsChecks.ts';
import { HYPER_V_DOC_LINKS } from './documentation.ts';

/** Whether the user has Hyper-V, and may use it. */
export class HyperVCheck extends BaseCheck {
  readonly title = 'Hyper-V installed';
  readonly #rights: SequenceCheck;

  constructor(
    private readonly checks: Pick<
      WindowsChecks,
      'userAdminCheck' | 'velkorDesktopElevatedCheck' | 'hyperVInstalledCheck'
    >,
    private readonly powerShell: Pick<PowerShellClient, 'isHyperVRunning'>,
    private readonly hyperVPrep?: Pick<HyperVPrep, 'isCurrentUserHyperVAdminGroupMember'>,
  ) {
    super();
    // Both must pass. The first that fails supplies the answer for users who aren't in the group
    // either.
    this.#rights = new SequenceCheck(this.title, [checks.userAdminCheck, checks.velkorDesktopElevatedCheck]);
  }

  async execute(): Promise<CheckResult> {
    const rights = await this.#rights.execute();
    // Members of Hyper-V's own group need no others.
    const isAllowed = rights.successful || (await this.hyperVPrep?.isCurrentUserHyperVAdminGroupMember());
    // Without hyperVPrep the membership is undefined, and the failed rights decide.
    if (!isAllowed) return rights;
    const installed = await this.checks.hyperVInstalledCheck.execute();
    // Gives back a failure as it is, or the success once Hyper-V is found running. PowerShell
    // isn't asked when the installation check has failed.
    if (!installed.successful || (await this.powerShell.isHyperVRunning())) return installed;
    return this.createFailureResult({
      description: 'Hyper-V is not running on your system.',
      docLinksDescription: 'call sc start vmms in a terminal',
      docLinks: HYPER_V_DOC_LINKS,
    });
  }
}
