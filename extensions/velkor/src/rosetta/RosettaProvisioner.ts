import { release } from 'node:os';
import { arch } from 'node:process';
import { env, process, type RunOptions, window } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import type { VelkorConfiguration } from '../configuration/VelkorConfiguration.ts';
import { queryVelkor } from '../engine/queryVelkor.ts';
import { stderrOf } from '../engine/stderrOf.ts';
import { VMTYPE } from '../machines/machineTypes.ts';
import { restartMachine } from '../machines/restartMachine.ts';
import { isVersionAtLeast } from '../versions/isVersionAtLeast.ts';

/** Machines of newer engines use Rosetta only when they have this file. */
export const ROSETTA_ENABLE_FILE = '/etc/containers/enable-rosetta';
const VELKOR_MINIMUM_VERSION_FOR_ROSETTA_ENABLE_FILE = '5.6.0';
/** Of macOS 26. Earlier ones can't run Rosetta in such machines. */
const FIRST_DARWIN_VERSION = '25.0.0';

/** The computer that the application runs on. */
interface Host {
  arch: string;
  /** Of the system's kernel. */
  release: string;
}

/** Lets machines on Apple's processors run programs for Intel's. */
export class RosettaProvisioner {
  constructor(
    private readonly configuration: Pick<VelkorConfiguration, 'isRosettaEnabled' | 'updateRosettaSetting'>,
    private readonly host: Host = { arch, release: release() },
  ) {}

  /** Offers to install Rosetta, or to do without, when machines are to use it and it isn't there. */
  async checkRosettaMacArm(): Promise<void> {
    if (!this.#isMacArm() || !(await this.configuration.isRosettaEnabled())) return;
    try {
      await askProgram(token => process.exec('arch', ['-arch', 'x86_64', 'uname', '-m'], { token }));
    } catch (error: unknown) {
      if (stderrOf(error)?.includes('Bad CPU')) await this.#offerRosetta();
    }
  }

  /** Touches no machine. */
  async needsRosettaEnableFile(velkorVersion: string, vmType: string | undefined): Promise<boolean> {
    return (
      this.#isMacArm() &&
      vmType === VMTYPE.APPLEHV &&
      isVersionAtLeast(this.host.release, FIRST_DARWIN_VERSION) &&
      isVersionAtLeast(velkorVersion, VELKOR_MINIMUM_VERSION_FOR_ROSETTA_ENABLE_FILE) &&
      (await this.configuration.isRosettaEnabled())
    );
  }

  /** Resolves with whether the machine, which must be running, was restarted. */
  async provisionAndRestartForRosetta(
    machineName: string,
    vmType: string | undefined,
    velkorVersion: string,
    runOptions?: RunOptions,
  ): Promise<boolean> {
    try {
      if (!(await this.#enableRosettaInMachine(machineName, vmType, velkorVersion))) return false;
    } catch (error: unknown) {
      console.warn('Failed to provision Rosetta enable file:', error);
      return false;
    }
    await restartMachine({ machineName, vmType, velkorVersion, runOptions });
    return true;
  }

  #isMacArm(): boolean {
    return env.isMac && this.host.arch === 'arm64';
  }

  /** Resolves with whether the machine lacked the file. */
  async #enableRosettaInMachine(
    machineName: string,
    vmType: string | undefined,
    velkorVersion: string,
  ): Promise<boolean> {
    if (!(await this.needsRosettaEnableFile(velkorVersion, vmType))) return false;
    const run = (command: string) =>
      queryVelkor(['machine', 'ssh', machineName, command].filter(Boolean), vmType);
    try {
      await run(`test -f ${ROSETTA_ENABLE_FILE}`);
      return false;
    } catch {
      await run(`sudo touch ${ROSETTA_ENABLE_FILE}`);
      return true;
    }
  }

  async #offerRosetta(): Promise<void> {
    const withoutRosetta = 'Disable rosetta support';
    const answer = await window.showInformationMessage(
      'Velkor machine is configured to use Rosetta but the support is not installed. The startup of the machine will fail.\nDo you want to install Rosetta? Rosetta is allowing to execute amd64 images on Apple silicon architecture.',
      'Yes',
      'No',
      withoutRosetta,
    );
    if (answer === 'Yes') {
      await window.showInformationMessage(
        'Please install Rosetta from the command line by running `softwareupdate --install-rosetta`',
      );
    } else if (answer === withoutRosetta) {
      await this.configuration.updateRosettaSetting(false);
    }
  }
}
