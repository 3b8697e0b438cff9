/*
 * Runs the engine's `machine` commands and keeps the provider's status and the telemetry in step
 * with them. Starting and stopping go through #report, which times the operation and sends its
 * record whether it succeeds or fails; deleting and changing call execVelkor directly. A start
 * checks Rosetta first, then runs the command, and a failure with one known WSL message can lead
 * to the machine being removed and created again. One telemetry record travels through the whole
 * start, and the steps add to it what they learn. On Linux, starting and stopping leave the
 * provider's status alone.
 */
import {
  env,
  type LifecycleContext,
  type Logger,
  ProgressLocation,
  type Provider,
  window,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { execVelkor } from '../engine/execVelkor.ts';
import { LoggerDelegator } from '../engine/LoggerDelegator.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import type { WinPlatform } from '../platforms/WinPlatform.ts';
import type { RosettaProvisioner } from '../rosetta/RosettaProvisioner.ts';
import type { MachineTelemetry, TelemetryRecord } from '../telemetry/MachineTelemetry.ts';
import type { MachineCreation } from './MachineCreation.ts';
import type { MachineInfo } from './MachineInfo.ts';
import type { VelkorMachines } from './VelkorMachines.ts';

/**
 * Compared with a message in lower case, so it has to be in lower case itself.
 */
const BROKEN_WSL_MACHINE = 'wsl bootstrap script failed: exit status 0xffffffff';

/** The connection's own log, and the caller's. */
type Logs = [context?: LifecycleContext, logger?: Logger];

interface StartOptions {
  context?: LifecycleContext;
  logger?: Logger;
  /** The machine outlives the application's start, and its output isn't of interest. */
  autoStart?: boolean;
}

/** Starts, stops, changes and removes machines. */
export class MachineOperations {
  constructor(
    private readonly provider: Pick<Provider, 'updateStatus'>,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly winPlatform: Pick<WinPlatform, 'removeStaleApiSocket'>,
    private readonly velkorMachines: Pick<VelkorMachines, 'velkorMachinesStatuses'>,
    private readonly rosettaProvisioner: RosettaProvisioner,
    private readonly machineCreation: Pick<MachineCreation, 'createMachine'>,
    private readonly telemetry: MachineTelemetry,
  ) {}

  async startMachine(machine: MachineInfo, options: StartOptions): Promise<void> {
    // Stands outside #report: when it fails, the start rejects without a telemetry record, and its
    // time isn't part of the duration.
    await this.rosettaProvisioner.checkRosettaMacArm();
    const record: TelemetryRecord = { provider: machine.vmType, autoStart: options.autoStart ?? false };
    await this.#report('velkor.machine.start', record, true, async () => {
      try {
        await this.#start(machine, options, record);
      } catch (error: unknown) {
        // Needed although #report notes errors too: when the user has the machine recreated, the
        // operation resolves and #report catches nothing, yet the record still tells why the start
        // failed.
        record.error = error;
        const isBroken = messageOf(error).toLowerCase().includes(BROKEN_WSL_MACHINE);
        // A recreated machine counts as a successful start. After a refusal the first error is
        // thrown on; if the recreation itself fails, its error takes the place of the first one,
        // in the record as well.
        if (isBroken && (await this.#offerToRecreate(machine))) return;
        console.error(`The machine ${machine.name} could not be started`, error);
        throw error;
      }
    });
  }

  async stopMachine({ name, vmType }: MachineInfo, ...logs: Logs): Promise<void> {
    await this.#report('velkor.machine.stop', { provider: vmType }, false, async () => {
      await execVelkor(['machine', 'stop', name], vmType, { logger: new LoggerDelegator(...logs) });
      // Reached only when the command succeeded, so a failed stop leaves the status as it was.
      if (!env.isLinux) this.provider.updateStatus('stopped');
    });
  }

  async deleteMachine({ name, vmType }: MachineInfo, logger?: Logger): Promise<void> {
    await execVelkor(['machine', 'rm', '-f', name], vmType, { logger });
  }

  /** With arguments for `machine set`. */
  async changeMachine({ name, vmType }: MachineInfo, args: string[], ...logs: Logs): Promise<void> {
    await execVelkor(['machine', 'set', name, ...args], vmType, { logger: new LoggerDelegator(...logs) });
    // Finds the flag only when name and value are one argument: `--cpus 4 --rootful=true` is
    // reported as rootful, and changes without the flag report nothing. A failed command has
    // thrown before this.
    const rootful = args.find(arg => arg.startsWith('--rootful='));
    if (rootful) {
      this.telemetry.telemetryLogger.logUsage('velkor.machine.edit.rootful', {
        isRootful: rootful.endsWith('=true'),
      });
    }
  }

  async #start(
    { name, vmType }: MachineInfo,
    { context, logger: callersLogger, autoStart }: StartOptions,
    record: TelemetryRecord,
  ): Promise<void> {
    const logger = new LoggerDelegator(context, callersLogger);
    // Goes by the status that was noted last, without asking the engine again. A machine that
    // isn't in the map keeps its socket.
    if (env.isWindows && this.velkorMachines.velkorMachinesStatuses.get(name) === 'stopped') {
      // Left over from a machine that ran when Windows was restarted, it would keep the engine from listening.
      record.staleApiSocketRemoved = await this.winPlatform.removeStaleApiSocket(name, logger);
    }
    // Without autoStart the spread adds nothing, so the options have no `detached` key at all.
    await execVelkor(['machine', 'start', name], vmType, { logger, ...(autoStart && { detached: true }) });
    // When the version can't be told, Rosetta is left out and the start still succeeds.
    const version = (await this.velkorBinary.getBinaryInfo())?.version;
    if (version) {
      await this.rosettaProvisioner.provisionAndRestartForRosetta(name, vmType, version, { logger });
    }
    // Comes last, so that a failure in the Rosetta step rejects the start before the machine is
    // shown as started.
    if (!env.isLinux) this.provider.updateStatus('started');
  }

  /** Resolves with whether the user wanted it. Fails when the machine couldn't be made again. */
  async #offerToRecreate({ name, vmType, cpus, memory, diskSize }: MachineInfo): Promise<boolean> {
    const answer = await window.showInformationMessage(
      `Error while starting Velkor Machine '${name}'. The WSL bootstrap script failed: exist status 0xffffffff. The machine is probably broken and should be deleted and reinitialized. Its containers, images and volumes will be lost. Do you want to recreate it?`,
      'Yes',
      'Cancel',
    );
    // Closing the message without a choice counts as a refusal too.
    if (answer !== 'Yes') return false;
    const options = { location: ProgressLocation.TASK_WIDGET, title: `Initializing ${name}` };
    try {
      await window.withProgress(options, async progress => {
        progress.report({ increment: 5 });
        this.provider.updateStatus('configuring');
        // The new machine takes the same name, so the old one has to go first. If removing it
        // fails, nothing is created.
        await execVelkor(['machine', 'rm', '-f', name], vmType);
        progress.report({ increment: 40 });
        await this.machineCreation.createMachine({
          'velkor.factory.machine.name': name,
          'velkor.factory.machine.win.provider': vmType,
          'velkor.factory.machine.cpus': String(cpus),
          'velkor.factory.machine.memory': memory,
          'velkor.factory.machine.diskSize': diskSize,
        });
        progress.report({ increment: -1 });
      });
    } catch (error: unknown) {
      // There may be no machine left that would tell another status.
      this.provider.updateStatus('installed');
      throw error;
    }
    return true;
  }

  /** Tells how long the operation took, and how it failed. */
  async #report(
    event: string,
    record: TelemetryRecord,
    includeMachineStats: boolean,
    operation: () => Promise<void>,
  ): Promise<void> {
    const start = performance.now();
    try {
      await operation();
    } catch (error: unknown) {
      record.error = error;
      throw error;
    } finally {
      // In milliseconds, including the time that a question to the user stays open.
      record.duration = performance.now() - start;
      this.telemetry.sendTelemetryRecords(event, record, includeMachineStats);
    }
  }
}
