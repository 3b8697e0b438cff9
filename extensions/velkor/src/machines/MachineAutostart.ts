/*
 * Starts one machine when the application starts and remembers its name, so that quitting can stop
 * that machine and no other. Starting relies on the monitor's pass, which fills the statuses and
 * the connections that are read after it. Stopping asks the engine for a fresh list, as the
 * machine may have been stopped or deleted since.
 */
import {
  type AutostartContext,
  type Logger,
  type Provider,
  provider as providers,
} from '@velkor-desktop/api';
import { execVelkor } from '../engine/execVelkor.ts';
import type { MachineConnections } from './MachineConnections.ts';
import type { MachineMonitor } from './MachineMonitor.ts';
import type { MachineOperations } from './MachineOperations.ts';
import type { VelkorMachines } from './VelkorMachines.ts';

/** Starts a machine with the application, and stops that one with it. */
export class MachineAutostart {
  /**
   * Set once the start has succeeded, so a machine whose start failed isn't stopped later.
   */
  #autoMachineName: string | undefined;

  constructor(
    private readonly provider: Provider,
    private readonly velkorMachines: VelkorMachines,
    private readonly monitor: Pick<MachineMonitor, 'updateMachines'>,
    private readonly connections: MachineConnections,
    private readonly operations: MachineOperations,
  ) {}

  /** Starts the machine that was seen first, unless one runs already. */
  async start(logger: Logger, autostartContext?: AutostartContext): Promise<void> {
    // The monitor tells of the failure.
    await this.monitor.updateMachines().catch(() => undefined);
    const { velkorMachinesStatuses, velkorMachinesInfo } = this.velkorMachines;
    // Any status but `stopped` holds the start back, so a machine that is still starting counts
    // too.
    const isRunning = [...velkorMachinesStatuses.values()].some(status => status !== 'stopped');
    if (isRunning) {
      console.log('Velkor extension:', 'Do not start a machine as there is already one starting or started');
      return;
    }
    // A map keeps the order of insertion, so this is the machine that was entered first.
    const [name] = velkorMachinesStatuses.keys();
    if (!name) return;
    const machine = velkorMachinesInfo.get(name);
    if (!machine) {
      console.error('Unable to retrieve machine infos to be autostarted', name);
      return;
    }
    const connection = this.connections.get(name);
    if (!connection) return;
    console.log('Velkor extension:', 'Autostarting machine', name);
    const context = providers.getProviderLifecycleContext(this.provider.id, connection);
    await this.operations.startMachine(machine, { context, logger, autoStart: true });
    autostartContext?.updateContainerConnection(connection);
    this.#autoMachineName = name;
  }

  async stopAutoStartedMachine(): Promise<void> {
    const name = this.#autoMachineName;
    // Cleared before the first wait, so a second call finds no name and stops nothing.
    this.#autoMachineName = undefined;
    const { list } = name ? await this.velkorMachines.getJSONMachineList() : { list: [] };
    const machine = list.find(({ Name }) => Name === name);
    // A machine that is still starting is stopped too; one that is no longer listed is left.
    if (!machine?.Running && !machine?.Starting) {
      console.log('No machine to stop');
      return;
    }
    console.log('stopping autostarted machine', name);
    await execVelkor(['machine', 'stop', machine.Name], machine.VMType);
    console.log('stopped autostarted machine', name);
  }
}
