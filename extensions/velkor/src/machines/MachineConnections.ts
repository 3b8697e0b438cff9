/*
 * Makes a connection for each machine that it's told of, registers it with the provider and keeps
 * it by name until it's unregistered. Each change to that map also publishes which machines can be
 * edited, and how. Entries aren't replaced by themselves: a caller asks whether one is outdated,
 * unregisters it and registers the machine again. Operations on any connection come together in
 * one event.
 */
import { configuration, type Disposable, env, type Provider } from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { VelkorBinary } from '../engine/VelkorBinary.ts';
import { MachineConnection } from './MachineConnection.ts';
import type { MachineInfo } from './MachineInfo.ts';
import type { MachineOperations } from './MachineOperations.ts';
import {
  type EditableProperties,
  getEditableProperties,
  publishEditableProperties,
} from './machineEditing.ts';
import { getImportNativeCAFromConfig, getMachineInspect } from './machineQueries.ts';
import { getMachineSocketPath } from './machineSocketPaths.ts';
import type { VelkorMachines } from './VelkorMachines.ts';

interface RegisteredMachine {
  connection: MachineConnection;
  /**
   * Has to be disposed to take the connection away from the provider.
   */
  registration: Disposable;
  /**
   * What could be changed when the connection was made. It isn't updated later, which is how an
   * outdated entry is recognised.
   */
  editable: EditableProperties;
}

/** The connections that lead to the engines in machines, by the machine's name. */
export class MachineConnections {
  readonly #connections = new Map<string, RegisteredMachine>();
  readonly #didChangeMachine = new EventEmitter();
  /** The user has started, stopped, changed or deleted a machine, or tried to. */
  readonly onDidChangeMachine = this.#didChangeMachine.event;

  constructor(
    private readonly provider: Provider,
    private readonly velkorBinary: Pick<VelkorBinary, 'getBinaryInfo'>,
    private readonly velkorMachines: Pick<VelkorMachines, 'velkorMachinesStatuses'>,
    private readonly operations: MachineOperations,
  ) {}

  get names(): string[] {
    return [...this.#connections.keys()];
  }

  get(machineName: string): MachineConnection | undefined {
    return this.#connections.get(machineName)?.connection;
  }

  /** Whether a connection made now would lead to another machine of that name, or could change more of it. */
  isOutdated(machineName: string, machine: MachineInfo | undefined): boolean {
    const known = this.#connections.get(machineName);
    // An unknown name has no type to match, so it counts as outdated too.
    if (!machine || known?.connection.vmType !== machine.vmType) return true;
    // Only growth counts: a WSL machine that could change one property and can change two after an
    // update gives true, the reverse false.
    return getEditableProperties(machine, this.provider.version).size > known.editable.size;
  }

  /**
   * The entry of that name must have been unregistered before, since `set` replaces it without
   * disposing of its registration.
   */
  async registerProviderFor(machine: MachineInfo): Promise<void> {
    const version = (await this.velkorBinary.getBinaryInfo())?.version;
    const editable = getEditableProperties(machine, version);
    const connection = new MachineConnection(
      machine,
      await getMachineSocketPath(machine, version),
      editable,
      this.operations,
      () => this.velkorMachines.velkorMachinesStatuses.get(machine.name) ?? 'unknown',
      () => this.#didChangeMachine.fire(),
    );
    const registration = this.provider.registerContainerProviderConnection(connection);
    this.#connections.set(machine.name, { connection, registration, editable });
    this.#publishEditableProperties();
    if (!env.isLinux) this.provider.updateStatus('ready');
    // Comes after the entry is stored, because it finds the connection by name and would otherwise
    // write nothing.
    await this.updateContainerConfiguration(machine);
  }

  unregister(machineName: string): void {
    // An unknown name gives an empty object, so nothing is disposed of and the call does no harm.
    const { connection, registration } = this.#connections.get(machineName) ?? {};
    // Taken out of the map first, so whoever looks the name up during the disposal doesn't find
    // it.
    this.#connections.delete(machineName);
    this.#publishEditableProperties();
    registration?.dispose();
    connection?.shellAccess.dispose();
  }

  /** Brings what the application shows of the machine's connection up to date. */
  async updateContainerConfiguration(machine: MachineInfo): Promise<void> {
    const connection = this.get(machine.name);
    if (!connection) return;
    // Without an answer the machine counts as not rootful.
    const inspect = await getMachineInspect(machine);
    const settings = configuration.getConfiguration('velkor', connection);
    const values = {
      cpus: machine.cpus,
      cpusUsage: machine.cpuUsage,
      memory: machine.memory,
      memoryUsage: machine.memoryUsage,
      diskSize: machine.diskSize,
      diskSizeUsage: machine.diskUsage,
      rootful: inspect?.Rootful ?? false,
      importNativeCA: await getImportNativeCAFromConfig(machine.name, inspect),
    };
    // The keys become setting names, so `cpus` is stored as `machine.cpus` for this connection
    // alone.
    for (const [key, value] of Object.entries(values)) {
      // Each update is an event for the page.
      if (settings.get(`machine.${key}`) !== value) await settings.update(`machine.${key}`, value);
    }
  }

  #publishEditableProperties(): void {
    // Publishes the whole map each time, so a machine that has been removed disappears from the
    // forms.
    publishEditableProperties(
      new Map([...this.#connections].map(([name, { editable }]) => [name, editable])),
    );
  }

  dispose(): void {
    // `names` is a copy, so entries can be removed during the loop.
    for (const name of this.names) this.unregister(name);
  }
}
