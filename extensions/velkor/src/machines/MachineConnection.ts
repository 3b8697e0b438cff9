/*
 * Presents one machine to the application as a connection and turns the user's actions into
 * machine operations. Each operation passes through one wrapper, which records or clears the error
 * and then reports a change. Editing is put together from up to three of them: stop, change and
 * start. The status isn't stored but asked for through a function, so it follows the latest
 * listing.
 */
import type {
  ConnectionParameters,
  ContainerProviderConnection,
  LifecycleContext,
  Logger,
  ProviderConnectionLifecycle,
  ProviderConnectionStatus,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { MachineInfo } from './MachineInfo.ts';
import type { MachineOperations } from './MachineOperations.ts';
import { type EditableProperties, getEditArguments } from './machineEditing.ts';
import { getProviderLabel } from './machineTypes.ts';
import { ProviderConnectionShellAccessImpl } from './ProviderConnectionShellAccessImpl.ts';
import { prettyMachineName } from './prettyMachineName.ts';

/** The engine in a machine, with what the user can do with the machine. Remembers how the last operation failed. */
export class MachineConnection implements ContainerProviderConnection {
  readonly type = 'velkor';
  readonly name: string;
  readonly displayName: string;
  readonly vmType: string;
  readonly vmTypeDisplayName: string;
  readonly endpoint: { readonly socketPath: string };
  readonly shellAccess: ProviderConnectionShellAccessImpl;
  readonly lifecycle: ProviderConnectionLifecycle;
  error: string | undefined;
  // Other extensions get to see the connection, and with fields that only the compiler keeps private, all that is behind it.
  readonly #machine: MachineInfo;
  readonly #operations: MachineOperations;
  readonly #onChange: () => void;

  /** @param onChange hears when the machine isn't any more what it was when it was listed */
  constructor(
    machine: MachineInfo,
    socketPath: string,
    editable: EditableProperties,
    operations: MachineOperations,
    readonly status: () => ProviderConnectionStatus,
    onChange: () => void,
  ) {
    this.#machine = machine;
    this.#operations = operations;
    this.#onChange = onChange;
    this.name = machine.name;
    this.displayName = prettyMachineName(machine.name);
    this.vmType = machine.vmType;
    this.vmTypeDisplayName = getProviderLabel(machine.vmType);
    this.endpoint = { socketPath };
    this.shellAccess = new ProviderConnectionShellAccessImpl(machine);
    // These functions hold on to the machine that was given here. A later machine with the same
    // name but another type isn't touched through this connection.
    this.lifecycle = {
      start: (context, logger) => this.#start(context, logger),
      stop: (context, logger) => this.#stop(context, logger),
      delete: logger => this.#run(() => operations.deleteMachine(machine, logger)),
      ...(editable.size > 0 && {
        // Where nothing can be edited, `edit` is left out instead of being a function that does
        // nothing.
        edit: (context, parameters, logger) => this.#edit(context, parameters, editable, logger),
      }),
    };
  }

  #start(context: LifecycleContext, logger?: Logger): Promise<void> {
    return this.#run(() => this.#operations.startMachine(this.#machine, { context, logger }));
  }

  #stop(context: LifecycleContext, logger?: Logger): Promise<void> {
    return this.#run(() => this.#operations.stopMachine(this.#machine, context, logger));
  }

  async #edit(
    context: LifecycleContext,
    parameters: ConnectionParameters,
    editable: EditableProperties,
    logger?: Logger,
  ): Promise<void> {
    // Worked out before anything is stopped, so a form without changes doesn't interrupt a running
    // machine.
    const args = getEditArguments(this.#machine, parameters, editable);
    if (args.length === 0) return;
    // A machine that runs can't be changed.
    const isStarted = this.status() === 'started';
    try {
      // If stopping fails, the change is skipped, but the start below is still tried.
      if (isStarted) await this.#stop(context, logger);
      await this.#run(() => this.#operations.changeMachine(this.#machine, args, context, logger));
    } finally {
      // Runs after a failed change too. If it succeeds, it clears `error`, but the change's
      // failure still reaches the caller; if it fails, its own error takes that place.
      if (isStarted) await this.#start(context, logger);
    }
  }

  /**
   * Sets `error` before it reports the change, so a listener that reads it sees the new state.
   * Failures are reported as well, since an operation can fail halfway. Editing a running machine
   * therefore reports three times.
   */
  async #run(operation: () => Promise<void>): Promise<void> {
    try {
      await operation();
      this.error = undefined;
    } catch (error: unknown) {
      this.error = messageOf(error);
      throw error;
    } finally {
      this.#onChange();
    }
  }
}
