/*
 * Keeps the application's picture of the machines in step with the engine's list, one pass at a
 * time. A pass lists the machines, sets the context values and notifications, renews the shared
 * status and info maps, and then matches the connections and the provider's status to them. Passes
 * come from the timer, from callers of `updateMachines` and from changes in the connections, and a
 * mutex keeps them apart, because they all write to the same maps. When the listing fails the pass
 * ends early, and records and connections stay as they were.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import {
  type ContainerEngineInfo,
  containerEngine,
  context,
  env,
  type Provider,
  type ProviderConnectionStatus,
  type ProviderStatus,
  window,
} from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { Mutex } from 'async-mutex';
import { repeat } from '../async/repeat.ts';
import { stderrOf } from '../engine/stderrOf.ts';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import type { ExtensionNotifications } from '../notifications/ExtensionNotifications.ts';
import type { VelkorRemoteConnections } from '../remote/VelkorRemoteConnections.ts';
import type { DefaultMachineCheck } from './DefaultMachineCheck.ts';
import { isIncompatibleMachineOutput, isWSLServiceError } from './engineErrors.ts';
import type { MachineConnections } from './MachineConnections.ts';
import type { MachineInfo, MachineJSON } from './MachineInfo.ts';
import { shouldNotifyQemuMachinesWithV5 } from './shouldNotifyQemuMachinesWithV5.ts';
import type { MachineJSONListOutput, VelkorMachines } from './VelkorMachines.ts';

const PAUSE_BETWEEN_PASSES = 5000;
/**
 * In milliseconds, for each machine: passes ask the machines in turn, so a silent one delays the
 * rest by this much at most.
 */
const ENGINE_PATIENCE = 3000;

/** Follows the engine's machines: each has a connection for as long as the engine's program lists it. */
export class MachineMonitor {
  /** Held by each pass. */
  readonly #mutex = new Mutex();
  /**
   * True from a request by `updateSoon` until its pass begins.
   */
  #isUpdateAwaited = false;
  /**
   * Whether the last pass met a WSL error; it keeps the same warning from coming back every few
   * seconds.
   */
  #wslWarningShown = false;

  constructor(
    private readonly provider: Provider,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly velkorMachines: VelkorMachines,
    private readonly connections: MachineConnections,
    private readonly remoteConnections: Pick<VelkorRemoteConnections, 'hasConnections'>,
    private readonly extensionNotifications: ExtensionNotifications,
    private readonly defaultMachineCheck: Pick<DefaultMachineCheck, 'checkDefaultMachine'>,
  ) {
    connections.onDidChangeMachine(() => this.updateSoon());
  }

  /**
   * The first pass runs whatever the status is, since it may be what finds the engine. Failures
   * are logged here, so one bad pass doesn't end the series.
   */
  monitorMachines(signal: AbortSignal): Promise<void> {
    let isFirst = true;
    const update = async () => {
      // Without the engine's program there is nobody to ask again.
      if (isFirst || this.provider.status !== 'not-installed') {
        await this.updateMachines().catch(reportFailure);
      }
      isFirst = false;
    };
    return repeat(update, PAUSE_BETWEEN_PASSES, signal);
  }

  /** Passes wait for each other, in the order in which they were asked for. */
  updateMachines(): Promise<void> {
    // The mutex is released when a pass fails, too, and the error goes to the caller.
    return this.#mutex.runExclusive(() => this.#update());
  }

  /** One pass for all who ask before it begins. */
  updateSoon(): void {
    if (this.#isUpdateAwaited) return;
    this.#isUpdateAwaited = true;
    const update = () => {
      // Cleared at the beginning and not at the end: a change during the pass may come too late
      // for its list and must be able to ask for another.
      this.#isUpdateAwaited = false;
      return this.#update();
    };
    this.#mutex.runExclusive(update).catch(reportFailure);
  }

  /**
   * Runs only while the mutex is held. The order matters: connections are built from the records,
   * and the last check reads the status that was set just before.
   */
  async #update(): Promise<void> {
    const hasRemoteConnections = this.remoteConnections.hasConnections();
    context.setValue('velkorRemoteConnectionExists', hasRemoteConnections, 'onboarding');
    const { list, error } = await this.#list(hasRemoteConnections);
    const hasMachines = list.length > 0;
    context.setValue('velkorMachineExists', hasMachines, 'onboarding');
    const needsCleanup = await this.#needsCleanup(error);
    this.#warnOfWSL(
      error,
      trimmed =>
        `Some Velkor machines may not be visible due to a WSL error. Try running 'wsl --shutdown' in a terminal. Error: ${trimmed}`,
    );
    // The set-up is offered when there is nothing to connect to, and also beside existing machines
    // when they need a cleanup.
    if (needsCleanup || !(hasMachines || hasRemoteConnections)) {
      this.extensionNotifications.notifySetupVelkorNotLinux();
    } else if (!env.isLinux) {
      this.extensionNotifications.disposeNotification();
    }
    context.setValue('velkor.needVelkorMachineCleanup', needsCleanup);

    // Must come before the connections, which are compared with these records.
    await this.#updateRecords(list);
    await this.#updateConnections();
    if (!env.isLinux) {
      await this.#updateProviderStatus(list, hasRemoteConnections);
      // It may wait for the user; the next pass doesn't.
      if (hasMachines) this.defaultMachineCheck.checkDefaultMachine(list).catch(reportFailure);
    }
    if (this.provider.status === 'ready') await this.extensionNotifications.checkMacSocket();
  }

  async #list(hasRemoteConnections: boolean): Promise<MachineJSONListOutput> {
    try {
      return await this.velkorMachines.getJSONMachineList();
    } catch (error: unknown) {
      // The engine explains itself on stderr; the message is used when the error has none.
      const words = stderrOf(error) ?? messageOf(error);
      // With a WSL error the machines may well exist, so the user gets a warning rather than the
      // offer of a set-up.
      if (isWSLServiceError(words)) {
        this.#warnOfWSL(
          words,
          () =>
            `Velkor machines cannot be listed due to a WSL error. Try running 'wsl --shutdown' in a terminal and restarting the machine from Velkor Desktop. Error: ${words}`,
        );
      } else if (!hasRemoteConnections) {
        this.extensionNotifications.notifySetupVelkorNotLinux();
      }
      context.setValue('velkor.needVelkorMachineCleanup', isIncompatibleMachineOutput(stderrOf(error)));
      // Thrown on so that the pass stops: going on with an empty list would remove every machine
      // and its connection.
      throw error;
    }
  }

  /**
   * Either the installed version doesn't fit the machines it finds, or the listing itself
   * complained of machines it can't read.
   */
  async #needsCleanup(complaints: string): Promise<boolean> {
    const installed = await this.velkorBinary.getBinaryInfo();
    return (
      (installed !== undefined && shouldNotifyQemuMachinesWithV5(installed)) ||
      isIncompatibleMachineOutput(complaints)
    );
  }

  /** Once, until the machines were listed without such an error. */
  #warnOfWSL(complaints: string, toWarning: (complaints: string) => string): void {
    // Read before the flag is overwritten. The flag follows every listing, so a pass without the
    // error makes the next one count as new.
    const wasShown = this.#wslWarningShown;
    this.#wslWarningShown = isWSLServiceError(complaints);
    if (!this.#wslWarningShown || wasShown) return;
    window.showWarningMessage(escapeMarkdown(toWarning(complaints.trim()))).catch(reportFailure);
  }

  async #updateRecords(list: MachineJSON[]): Promise<void> {
    const { velkorMachinesStatuses, velkorMachinesInfo } = this.velkorMachines;
    // A copy, because the map is changed below: it still tells which names have gone and which
    // machines were already started.
    const before = new Map(velkorMachinesStatuses);
    const machines = this.#chooseNamesakes(list);
    // All statuses are set before the first wait, so nobody sees a half-renewed map while an
    // engine is being asked.
    for (const [name, machine] of machines) velkorMachinesStatuses.set(name, getStatus(machine));
    for (const name of before.keys()) {
      if (machines.has(name)) continue;
      velkorMachinesStatuses.delete(name);
      velkorMachinesInfo.delete(name);
    }
    for (const machine of machines.values()) {
      const { Name, Running, VMType } = machine;
      // An engine that has only just come up isn't connected yet.
      const isConnected = Running && before.get(Name) === 'started';
      const engine = isConnected ? await getEngineInfo(Name) : undefined;
      // The machine's connection has the same record, but one that leads to a namesake has its own.
      const known = velkorMachinesInfo.get(Name);
      const record = known?.vmType === VMType ? known : {};
      // Writes into the known object rather than replacing it, so the connection that holds it
      // sees the new values.
      const info = Object.assign(record, createMachineInfo(machine, engine));
      velkorMachinesInfo.set(Name, info);
      await this.connections.updateContainerConfiguration(info);
    }
  }

  /**
   * Machines of two providers can have the same name, and one of them is shown: one that runs, or else the one that was shown
   * before, which the user may be about to start.
   */
  #chooseNamesakes(list: MachineJSON[]): Map<string, MachineJSON> {
    const { velkorMachinesInfo } = this.velkorMachines;
    // Ranks run from 0 to 3. A running machine has at least 2 and beats a stopped one that was
    // shown, which has 1; being shown decides only between equals.
    const rank = (machine: MachineJSON): number => {
      const isShown = velkorMachinesInfo.get(machine.Name)?.vmType === machine.VMType;
      return (getStatus(machine) === 'stopped' ? 0 : 2) + (isShown ? 1 : 0);
    };
    const chosen = new Map<string, MachineJSON>();
    for (const machine of list) {
      const other = chosen.get(machine.Name);
      // With equal ranks the one listed later wins.
      if (!other || rank(machine) >= rank(other)) chosen.set(machine.Name, machine);
    }
    return chosen;
  }

  async #updateConnections(): Promise<void> {
    const { velkorMachinesInfo } = this.velkorMachines;
    for (const name of this.connections.names) {
      // Outdated connections go first. When a namesake of another provider takes over, its name
      // has to be free before the loop below registers it.
      if (this.connections.isOutdated(name, velkorMachinesInfo.get(name))) this.connections.unregister(name);
    }
    // One after the other, as the engine lists them: the page keeps that order.
    for (const machine of velkorMachinesInfo.values()) {
      if (!this.connections.get(machine.name)) await this.connections.registerProviderFor(machine);
    }
  }

  /**
   * One started machine makes the provider ready, ahead of any that are starting. Without machines
   * a remote connection does the same; machines that are all stopped give `configured`.
   */
  async #updateProviderStatus(list: MachineJSON[], hasRemoteConnections: boolean): Promise<void> {
    const statuses = new Set<ProviderConnectionStatus>(list.map(getStatus));
    let status: ProviderStatus = 'configured';
    if (statuses.has('started') || (list.length === 0 && hasRemoteConnections)) status = 'ready';
    else if (statuses.has('starting')) status = 'starting';
    else if (list.length === 0) {
      const isInstalled = (await this.velkorBinary.getBinaryInfo()) !== undefined;
      // Without an engine, or while a set-up is under way, the status belongs to others and is
      // left alone.
      if (!isInstalled || this.provider.status === 'configuring') return;
      status = 'installed';
    }
    this.provider.updateStatus(status);
  }
}

function reportFailure(error: unknown): void {
  // For work that nobody waits for; without it a rejection would go unhandled.
  console.warn('Error updating velkor machines', error);
}

function getStatus({ Running, Starting }: MachineJSON): ProviderConnectionStatus {
  // Looked at first, because a machine that is starting is reported as running as well.
  if (Starting) return 'starting';
  return Running ? 'started' : 'stopped';
}

/** The engine in the machine knows better what it has. */
function createMachineInfo(machine: MachineJSON, engine: Partial<ContainerEngineInfo> = {}): MachineInfo {
  const { cpuIdle, memoryUsed, diskUsed } = engine;
  // The list has sizes as texts, so they are converted, while the engine's own numbers are taken
  // as they are.
  const memory = engine.memory ?? Number(machine.Memory);
  const diskSize = engine.diskSize ?? Number(machine.DiskSize);
  return {
    name: machine.Name,
    memory,
    cpus: engine.cpus ?? machine.CPUs,
    diskSize,
    userModeNetworking: !env.isWindows || (machine.UserModeNetworking ?? false),
    cpuUsage: cpuIdle === undefined ? 0 : 100 - cpuIdle,
    diskUsage: toPercentage(diskUsed, diskSize),
    memoryUsage: toPercentage(memoryUsed, memory),
    vmType: machine.VMType,
    port: machine.Port,
    remoteUsername: machine.RemoteUsername,
    identityPath: machine.IdentityPath,
  };
}

/** Nothing when the engine doesn't answer: the others' turn comes, too. */
async function getEngineInfo(machineName: string): Promise<ContainerEngineInfo | undefined> {
  try {
    const answer = containerEngine.info(`velkor.${machineName}`);
    // The sleep resolves to undefined after three seconds, and a later answer is dropped. The
    // `await` is needed here, or a rejection would pass by the catch below.
    return await Promise.race([answer, sleep(ENGINE_PATIENCE, undefined)]);
  } catch (error: unknown) {
    console.warn(`Can't get machine ${machineName} resource usage error ${error}`);
    return undefined;
  }
}

function toPercentage(used: number | undefined, whole: number): number {
  // Gives 0 for an unknown usage and for a whole of 0, which would otherwise divide by zero. 524
  // of 1048 gives 50.
  return used && whole > 0 ? (used * 100) / whole : 0;
}
