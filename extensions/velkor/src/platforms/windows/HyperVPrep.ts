/*
 * Offers and runs the engine's preparation of Windows for Hyper-V machines. Two context values say
 * whether the engine supports it and whether to offer it; they are worked out at init, when the
 * provider reports another version, and when the command finds or makes the preparation done. The
 * command checks version and status, asks the user, runs the engine with administrator rights and
 * refreshes those values. A failing status query during a refresh is logged without a message,
 * while the command also shows it to the user.
 */
import {
  commands,
  context,
  type Disposable,
  ProgressLocation,
  type Provider,
  type TelemetryLogger,
  window,
} from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { execVelkor } from '../../engine/execVelkor.ts';
import { queryVelkor } from '../../engine/queryVelkor.ts';
import { stderrOf } from '../../engine/stderrOf.ts';
import type { VelkorBinary } from '../../engine/VelkorBinary.ts';
import { isVelkor6OrLater } from '../../versions/engineFeatures.ts';

/**
 * Both texts are in lower case because parseStatus lowers the output before comparing.
 */
const MEMBERSHIP_HEADER = 'hyper-v administrators group membership:';
const MEMBER = 'current user is a member';
const HYPERV_PREP_RELOGIN_MESSAGE =
  'Sign out of Windows and in again before you create a Hyper-V machine: only then do your new rights apply.';

/**
 * Output without the expected lines counts as 'notApplied' too, whereas a failed query gives no
 * status at all.
 */
export type HyperVPrepStatus = 'applied' | 'notApplied';

/** Lets the engine's program prepare Windows for machines under Hyper-V, which then need no administrator rights. */
export class HyperVPrep {
  readonly #subscriptions: Disposable[] = [];
  /** Windows tells of a new membership only after the next login. */
  #preparedThisSession = false;

  constructor(
    private readonly provider: Pick<Provider, 'onDidUpdateVersion'>,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly telemetryLogger: Pick<TelemetryLogger, 'logUsage' | 'logError'>,
  ) {}

  async init(): Promise<void> {
    this.#subscriptions.push(commands.registerCommand('velkor.hypervPrep', () => this.#prepare()));
    const refresh = (): void => {
      this.refreshContext().catch((error: unknown) => {
        console.error('Unable to refresh the state of the Hyper-V preparation', error);
      });
    };
    // Subscribed before the first refresh, so that a version change during it isn't missed.
    this.provider.onDidUpdateVersion(refresh, undefined, this.#subscriptions);
    await this.refreshContext();
  }

  dispose(): void {
    // Emptying the list while going through it leaves nothing for a second call to dispose again.
    for (const subscription of this.#subscriptions.splice(0)) subscription.dispose();
  }

  async isSupported(): Promise<boolean> {
    return isVelkor6OrLater((await this.velkorBinary.getBinaryInfo())?.version);
  }

  /** Fails when the engine's program does. */
  async getStatus(): Promise<HyperVPrepStatus> {
    const { stdout } = await queryVelkor(['system', 'hyperv-prep', '--status']);
    return parseStatus(stdout);
  }

  /** Whether the user may use Hyper-V without further rights. Never fails. */
  async isCurrentUserHyperVAdminGroupMember(): Promise<boolean> {
    try {
      // Both awaits are inside the try, so a failing version query also ends as false. An engine
      // without support isn't asked for its status.
      return (await this.isSupported()) && (await this.getStatus()) === 'applied';
    } catch (error: unknown) {
      this.#report('hypervPrepStatusCheckFailed', 'Unable to check Hyper-V group membership', error);
      return false;
    }
  }

  /** Decides whether the preparation is offered. Resolves with nothing when its state can't be found out. */
  async refreshContext(): Promise<HyperVPrepStatus | undefined> {
    const isSupported = await this.isSupported();
    context.setValue('velkor.hypervPrepSupported', isSupported);
    const status = isSupported ? await this.#findStatus() : undefined;
    // An unknown status still leads to an offer: on 6.0.0 with a failing query, status is
    // undefined and the result is true, unless the preparation already ran in this session.
    const isOffered = isSupported && status !== 'applied' && !this.#preparedThisSession;
    context.setValue('velkor.hypervPrepNotApplied', isOffered);
    return status;
  }

  async #findStatus(): Promise<HyperVPrepStatus | undefined> {
    try {
      return await this.getStatus();
    } catch (error: unknown) {
      this.#report('hypervPrepStatusCheckFailed', 'Failed to run velkor system hyperv-prep --status', error);
      return undefined;
    }
  }

  async #prepare(): Promise<void> {
    if (!(await this.isSupported())) {
      await window.showInformationMessage('Hyper-V preparation requires Velkor 6.0.0 or later.');
      return;
    }
    try {
      if ((await this.getStatus()) === 'applied') {
        // The status was just read anew, so the offer may still rest on an older answer and has to
        // be brought up to date.
        await this.refreshContext();
        await window.showInformationMessage('Hyper-V preparation is already applied.');
        return;
      }
    } catch (error: unknown) {
      await this.#tell('hypervPrepStatusCheckFailed', 'Hyper-V preparation status check failed', error);
      return;
    }
    const question = 'Prepare Hyper-V now? Administrator approval (UAC) is required.';
    // Closing the question without an answer counts as a no.
    if ((await window.showInformationMessage(question, 'Yes', 'No')) !== 'Yes') return;
    try {
      const options = { location: ProgressLocation.TASK_WIDGET, title: 'Preparing Hyper-V' };
      const args = ['system', 'hyperv-prep', '--mounts', '3'];
      await window.withProgress(options, () => execVelkor(args, undefined, { isAdmin: true }));
    } catch (error: unknown) {
      await this.#tell('hypervPrepFailed', 'Hyper-V preparation failed', error);
      return;
    }
    // Set before the refresh, which reads it: the status can stay 'notApplied' until the next
    // login, and the offer would come back.
    this.#preparedThisSession = true;
    const status = await this.refreshContext();
    this.telemetryLogger.logUsage('velkor.hypervPrep', { status: status ?? 'unknown' });
    // The run has succeeded by now, so a missing status puts only the confirmation in doubt.
    const doubt = status ? '' : ', but the status could not be confirmed';
    await window.showInformationMessage(
      `Hyper-V preparation completed successfully${doubt}.\n\n${HYPERV_PREP_RELOGIN_MESSAGE}`,
    );
  }

  async #tell(event: string, problem: string, error: unknown): Promise<void> {
    this.#report(event, problem, error);
    // An error output of mere whitespace trims to an empty string, which || passes over in favour
    // of the error's own message; ?? would show an empty reason.
    const reason = stderrOf(error)?.trim() || messageOf(error);
    await window.showErrorMessage(`${problem}: ${escapeMarkdown(reason)}`);
  }

  #report(event: string, problem: string, error: unknown): void {
    console.error(problem, error);
    this.telemetryLogger.logError(event, { error });
  }
}

/** The line below the header says whether the user is a member of Hyper-V's group. */
function parseStatus(output: string): HyperVPrepStatus {
  // Dropping blank lines puts the answer directly below the header even when an empty line is
  // printed between them. The trim also removes the carriage returns of Windows line ends.
  const lines = output
    .split('\n')
    .map(line => line.trim().toLowerCase())
    .filter(Boolean);
  const header = lines.indexOf(MEMBERSHIP_HEADER);
  // Without the test for -1, a missing header would make the first line count as the answer. The
  // whole line must match, so 'current user is not a member' gives 'notApplied', as does a header
  // with nothing below it.
  return header >= 0 && lines[header + 1] === MEMBER ? 'applied' : 'notApplied';
}
