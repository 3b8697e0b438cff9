/*
 * Checks the creation form for two filled image fields and for an engine from Homebrew without
 * krunkit, and returns what it finds as records. Each audit also sets a context value that says
 * whether the machine will be one of WSL. The answer about krunkit is kept between audits, while
 * the rest is worked out from the items each time.
 */
import {
  type Auditor,
  type AuditRecord,
  type AuditResult,
  type ConnectionParameters,
  context,
} from '@velkor-desktop/api';
import { MacKrunkitVelkorMachineCreationCheck } from '../checks/mac/MacKrunkitVelkorMachineCreationCheck.ts';
import { MacVelkorInstallCheck } from '../checks/mac/MacVelkorInstallCheck.ts';
import { VMTYPE } from './machineTypes.ts';
import type { VelkorMachines } from './VelkorMachines.ts';

/** Homebrew takes a while, and the form is judged at each key. */
const ANSWER_HOLDS = 10_000;

/** Judges the form for a new machine while the user fills it in. */
export class MachineFormAuditor implements Auditor {
  readonly #installCheck = new MacVelkorInstallCheck();
  readonly #krunkitCheck = new MacKrunkitVelkorMachineCreationCheck();
  /**
   * Holds the promise and not its result, so audits that overlap while Homebrew is still working
   * wait for the same answer.
   */
  #isKrunkitMissing: Promise<boolean> | undefined;
  #answerHoldsUntil = 0;

  constructor(private readonly velkorMachines: Pick<VelkorMachines, 'wslEnabled'>) {}

  async auditItems(items: ConnectionParameters): Promise<AuditResult> {
    const records: AuditRecord[] = [];
    // A field that was emptied again sends an empty text, which counts as not filled.
    if (items['velkor.factory.machine.image-uri'] && items['velkor.factory.machine.image']) {
      const record =
        "'Image' and 'Image URI' fields are both filled. Please fill only one or leave both fields empty.";
      records.push({ type: 'error', record });
    }
    if (!this.#isKrunkitMissing || performance.now() >= this.#answerHoldsUntil) {
      this.#isKrunkitMissing = this.#askHomebrew();
      // Set as soon as the question is asked, not when it is answered, so the ten seconds include
      // the wait.
      this.#answerHoldsUntil = performance.now() + ANSWER_HOLDS;
    }
    if (await this.#isKrunkitMissing) {
      const record =
        "There is a problem finding the 'krunkit' binary. Try to install it manually, or install Velkor from the installer.";
      records.push({ type: 'warning', record });
    }
    const provider = items['velkor.factory.machine.win.provider'];
    // Without a choice, the form doesn't send it.
    const isWSL = provider ? provider === VMTYPE.WSL : this.velkorMachines.wslEnabled;
    context.setValue('velkor.isCreateWSLOptionSelected', isWSL);
    return { records };
  }

  /** Its engine comes without krunkit. */
  async #askHomebrew(): Promise<boolean> {
    // An install check that doesn't succeed marks the engine as Homebrew's. Otherwise krunkit
    // isn't looked for, which spares the second command.
    const isHomebrews = !(await this.#installCheck.execute()).successful;
    return isHomebrews && !(await this.#krunkitCheck.execute()).successful;
  }
}
