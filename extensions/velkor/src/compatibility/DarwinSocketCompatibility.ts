/*
 * Switches Docker socket compatibility on macOS by running the engine's helper with administrator
 * rights. The state isn't kept in memory: it is read from the presence of the service's file
 * whenever somebody asks. Both switches go the same way, first through the helper command, then to
 * an offer to restart the running machine. A failing helper ends in a dialog and the console, not
 * in a rejection.
 */
import { existsSync } from 'node:fs';
import { userInfo } from 'node:os';
import { process, window } from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import type { MachineJSON } from '../machines/MachineInfo.ts';
import { restartMachine } from '../machines/restartMachine.ts';
import type { VelkorMachines } from '../machines/VelkorMachines.ts';
import type { SocketCompatibility } from './SocketCompatibility.ts';

/** Where the engine's installer, Homebrew and users put the helper. */
const HELPER_PATHS = ['/opt/velkor/bin', '/opt/homebrew/bin', '/usr/local/bin'].map(
  folder => `${folder}/velkor-mac-helper`,
);

/** On macOS the engine's helper installs a service that links Docker's socket to the engine's. */
export class DarwinSocketCompatibility implements SocketCompatibility {
  readonly details = 'the velkor-mac-helper binary will be run, unlinking the Docker socket from Velkor.';

  constructor(private readonly velkorMachines: Pick<VelkorMachines, 'findRunningMachine'>) {}

  isEnabled(): boolean {
    // The login name is part of the file name, so a service installed for another user doesn't
    // count: for `ann` the file is `io.velkor.helper-ann.plist`.
    return existsSync(`/Library/LaunchDaemons/io.velkor.helper-${userInfo().username}.plist`);
  }

  tooltipText(): string {
    return `${this.isEnabled() ? 'Disable' : 'Enable'} macOS Docker socket compatibility for Velkor.`;
  }

  async enable(): Promise<void> {
    await this.runCommand('install', 'enabled');
    await this.#offerRestart();
  }

  async disable(): Promise<void> {
    await this.runCommand('uninstall', 'disabled');
    await this.#offerRestart();
  }

  protected findMacHelper(): string | undefined {
    // The first folder that holds the helper wins, so the order of the list is an order of
    // preference.
    return HELPER_PATHS.find(path => existsSync(path));
  }

  protected async runCommand(command: string, description: string): Promise<void> {
    const helper = this.findMacHelper();
    if (!helper) {
      await window.showErrorMessage('velkor-mac-helper binary not found.', 'OK');
      return;
    }
    try {
      await runMacHelperCommandWithAdminPriv(helper, [command]);
      await window.showInformationMessage(
        `Docker socket compatibility mode for Velkor has been ${description}.`,
      );
    } catch (error: unknown) {
      // Each level puts its own words in front: a failure `x` reads `Error running
      // velkor-mac-helper: Error: Unable to run command: Error: x`.
      const message = `Error running velkor-mac-helper: ${error}`;
      console.error(message);
      // The text can hold the helper's own output, so it is escaped for the dialog, while the
      // console gets it raw.
      await window.showErrorMessage(escapeMarkdown(message), 'OK');
    }
  }

  /** The switch is done before the user has answered. */
  async #offerRestart(): Promise<void> {
    const machine = await this.velkorMachines.findRunningMachine();
    if (!machine) return;
    // Nobody awaits this promise, so its failures must be caught here, or they would be unhandled
    // rejections.
    promptRestart(machine).catch(async (error: unknown) => {
      const problem = `Failed at restarting velkor machine ${machine.Name}. Error: ${error}`;
      console.error(problem);
      await window.showErrorMessage(escapeMarkdown(problem), 'OK');
    });
  }
}

async function runMacHelperCommandWithAdminPriv(path: string, args: string[]): Promise<void> {
  try {
    const { stderr } = await process.exec(path, args, { isAdmin: true });
    // Output on stderr counts as a failure only when it contains `Error:`. The throw lands in the
    // catch below and gets wrapped like a failure of `exec` itself.
    if (stderr.includes('Error:')) throw new Error(stderr);
  } catch (error: unknown) {
    throw new Error(`Unable to run command: ${error}`, { cause: error });
  }
}

async function promptRestart({ Name, VMType }: MachineJSON): Promise<void> {
  const answer = await window.showInformationMessage(
    `Restarting your Velkor machine is required to apply the changes. Would you like to restart the Velkor machine '${Name}' now?`,
    'Yes',
    'Cancel',
  );
  // Any other answer, also none, leaves the machine running as it is.
  if (answer === 'Yes') await restartMachine({ machineName: Name, vmType: VMType });
}
