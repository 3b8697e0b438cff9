/*
 * Runs the checks and the installation behind the set-up's steps. Each command asks one of the
 * services it was given, then writes the outcome as a context value, which is how the steps learn
 * of it, since the commands themselves return nothing. Three of them also log usage. Failures of a
 * check, of the machine list or of the installation become outcomes instead of rejected commands.
 */
import {
  type CheckResult,
  commands,
  context,
  Disposable,
  type InstallCheck,
  navigation,
  type Provider,
  type TelemetryLogger,
  window,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import type { VelkorInstall } from '../installer/VelkorInstall.ts';
import type { VelkorMachines } from '../machines/VelkorMachines.ts';
import type { UnsupportedMachines } from './UnsupportedMachines.ts';

/** The commands with which the set-up finds out what is missing, and does it. The steps read the outcome as context values. */
export class OnboardingCommands {
  constructor(
    private readonly provider: Provider,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly velkorInstall: Pick<
      VelkorInstall,
      'getInstallChecks' | 'isAbleToInstall' | 'doInstallVelkor'
    >,
    private readonly velkorMachines: Pick<VelkorMachines, 'getJSONMachineList'>,
    private readonly unsupportedMachines: UnsupportedMachines,
    private readonly telemetryLogger: TelemetryLogger,
  ) {}

  /**
   * The result unregisters all the commands together when it is disposed of.
   */
  register(): Disposable {
    const register = (name: string, command: () => Promise<void>) =>
      commands.registerCommand(`velkor.onboarding.${name}`, command);
    return Disposable.from(
      register('checkInstalledCommand', () => this.checkInstalled()),
      register('checkUnsupportedVelkorMachine', async () => {
        setValue('unsupportedVelkorMachine', await this.unsupportedMachines.exist());
      }),
      register('removeUnsupportedMachines', async () => {
        // A refusal leaves the value as it was, so the step stays open.
        if (await this.unsupportedMachines.remove()) setValue('unsupportedMachineRemoved', 'ok');
      }),
      register('checkVelkorMachineExistsCommand', () => this.checkMachineExists()),
      register('checkRequirementsCommand', () => this.checkRequirements()),
      register('installVelkor', () => this.installVelkor()),
    );
  }

  async checkInstalled(): Promise<void> {
    const installed = await this.velkorBinary.getBinaryInfo();
    setValue('velkorIsNotInstalled', !installed);
    this.telemetryLogger.logUsage('velkor.onboarding.checkInstalledCommand', {
      status: installed !== undefined,
      version: installed?.version ?? '',
    });
  }

  async checkMachineExists(): Promise<void> {
    // A list that can't be had counts as empty: an engine that fails over old machines is reported
    // as having none.
    const { list } = await this.velkorMachines.getJSONMachineList().catch(() => ({ list: [] }));
    setValue('velkorMachineExists', list.length > 0);
  }

  async checkRequirements(): Promise<void> {
    const report: RequirementReport[] = [];
    // One after the other, so the report keeps the order of the checks.
    for (const check of this.velkorInstall.getInstallChecks()) report.push(await runCheck(check));
    // The worst state decides: a success and a warning give 'warnings', and one failure beside
    // them gives 'failed'. Without checks it stays 'ok'.
    const states = new Set(report.map(({ state }) => state));
    let status = 'ok';
    if (states.has('failed')) status = 'failed';
    else if (states.has('warning')) status = 'warnings';
    setValue('requirementsStatus', status);
    // The title is left out here and serves the usage log below, but runCheck has already put it
    // in place of an empty description.
    setValue(
      'warningsMarkdown',
      report.map(({ title: _, ...entry }) => entry),
    );
    // Warnings count as problems too. Each adds its title as a key with its description; of two
    // with the same title the later one stays.
    const problems = report.filter(({ state }) => state !== 'successful');
    this.telemetryLogger.logUsage('velkor.onboarding.checkRequirementsCommand', {
      successful: problems.length === 0,
      ...Object.fromEntries(problems.map(({ title, description }) => [title, description])),
    });
  }

  /**
   * Asks for the version before and after, since only an engine that answers counts as installed.
   * An error is logged and kept for the usage data, not thrown on, so the context value is set on
   * every path.
   */
  async installVelkor(): Promise<void> {
    let version: string | undefined;
    let failure: unknown;
    try {
      version = (await this.velkorBinary.getBinaryInfo())?.version;
      // The palette offers the command at any time, and on every system.
      if (version) {
        await window.showInformationMessage(`Velkor ${version} is installed on this system.`, 'OK');
      } else if (!this.velkorInstall.isAbleToInstall()) {
        // The version stays undefined on this path, so the engine is still reported as not
        // installed.
        await navigation.navigateToOnboarding();
      } else {
        await this.velkorInstall.doInstallVelkor(this.provider);
        // Read anew, because the installer's own return value isn't taken as proof that the engine
        // is there.
        version = (await this.velkorBinary.getBinaryInfo())?.version;
      }
    } catch (error: unknown) {
      console.error('Error installing velkor', error);
      failure = error;
    }
    const installed = version !== undefined;
    setValue('velkorIsNotInstalled', !installed);
    this.telemetryLogger.logUsage('velkor.onboarding.installVelkor', {
      version: version ?? '',
      installed,
      ...(failure !== undefined && { error: failure }),
    });
  }
}

/** What the step shows of a check. */
interface RequirementReport {
  title: string;
  /**
   * Decides the overall status; only 'successful' keeps a check out of the logged problems.
   */
  state: 'successful' | 'warning' | 'failed';
  description: string;
  docDescription?: string;
  docLinks?: CheckResult['docLinks'];
  command?: CheckResult['fixCommand'];
}

/**
 * A check that throws is reported as failed with the error's text, so the remaining ones still
 * run.
 */
async function runCheck(check: InstallCheck): Promise<RequirementReport> {
  const { title } = check;
  const result = await check
    .execute()
    .catch((error: unknown): CheckResult => ({ successful: false, description: messageOf(error) }));
  const { successful, severity, description, docLinksDescription, docLinks, fixCommand } = result;
  // Matters only for a check without success. One that names no severity counts as failed.
  const problem = severity === 'warning' ? 'warning' : 'failed';
  return {
    title,
    state: successful ? 'successful' : problem,
    description: description || title,
    docDescription: docLinksDescription,
    docLinks,
    command: fixCommand,
  };
}

/**
 * The scope keeps the keys apart from others: they are read back with 'onboarding.' before their
 * name.
 */
function setValue(key: string, value: unknown): void {
  context.setValue(key, value, 'onboarding');
}
