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

/** Judges the form for a new machine while the user fills it in. */
export class MachineFormAuditor implements Auditor {
  readonly #installCheck = new MacVelkorInstallCheck();
  readonly #krunkitCheck = new MacKrunkitVelkorMachineCreationCheck();

  constructor(private readonly velkorMachines: Pick<VelkorMachines, 'wslEnabled'>) {}

  async auditItems(items: ConnectionParameters): Promise<AuditResult> {
    const records: AuditRecord[] = [];
    if (items['velkor.factory.machine.image-uri'] && items['velkor.factory.machine.image']) {
      const record =
        "'Image' and 'Image URI' fields are both filled. Please fill only one or leave both fields empty.";
      records.push({ type: 'error', record });
    }
    // Homebrew's engine comes without it.
    const isHomebrews = !(await this.#installCheck.execute()).successful;
    if (isHomebrews && !(await this.#krunkitCheck.execute()).successful) {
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
}
