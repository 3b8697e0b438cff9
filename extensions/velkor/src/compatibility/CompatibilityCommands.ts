/*
 * Registers the commands that switch Docker socket compatibility on and off, one of which asks the
 * user first. They all end in #switchCompatibilityMode, which has the SocketCompatibility do the
 * work and then publishes the new state as a context value. The question depends on two things:
 * whether the socket is Velkor in disguise, and whether the mode is enabled.
 */
import { commands, context, type TelemetryLogger, window } from '@velkor-desktop/api';
import { askForDisguise, isDisguisedVelkor } from './isDisguisedVelkor.ts';
import type { SocketCompatibility } from './SocketCompatibility.ts';

/** Lets the user switch the compatibility with Docker's socket. */
export class CompatibilityCommands {
  constructor(
    private readonly socketCompatibility: SocketCompatibility,
    private readonly telemetryLogger: Pick<TelemetryLogger, 'logError'>,
    private readonly isDisguised = isDisguisedVelkor,
  ) {}

  register(): void {
    commands.registerCommand('velkor.disableCompatibilityMode', () => this.#switchCompatibilityMode(false));
    commands.registerCommand('velkor.enableCompatibilityMode', () => this.#switchCompatibilityMode(true));
    // Publishes the state found at the start, so that the value is there before anybody switches.
    this.#publish();
    commands.registerCommand('velkor.socketCompatibilityMode', () => this.#ask());
    // Elsewhere there is nothing to switch, and the palette doesn't offer it.
    context.setValue('velkor.hasSocketCompatibilityMode', true);
  }

  async #switchCompatibilityMode(enable: boolean): Promise<void> {
    await (enable ? this.socketCompatibility.enable() : this.socketCompatibility.disable());
    // Reads the state again instead of trusting the argument, so a switch that had no effect isn't
    // shown as done.
    this.#publish();
  }

  /** The settings page offers the opposite of the current state. */
  #publish(): void {
    context.setValue('velkor.velkorDockerCompatibilityEnabled', this.socketCompatibility.isEnabled());
  }

  async #ask(): Promise<void> {
    const isDisguised = await askForDisguise(this.telemetryLogger, this.isDisguised);
    // Undefined means that it couldn't be found out, which differs from false: without knowing the
    // state there is no sensible opposite to offer.
    if (isDisguised === undefined) {
      await window.showInformationMessage('Could not get if Velkor is disguised');
      return;
    }
    // "Enable" is offered when both are false. If either is true, the offer is "Disable".
    const enable = !isDisguised && !this.socketCompatibility.isEnabled();
    const label = enable ? 'Enable' : 'Disable';
    const question = `Do you want to ${label.toLowerCase()} Docker socket compatibility mode for Velkor?`;
    const answer = await window.showInformationMessage(
      `${question}\n\n${this.socketCompatibility.details}`,
      label,
      'Cancel',
    );
    // Cancelling or closing the message gives something other than the label, and nothing changes.
    if (answer === label) await this.#switchCompatibilityMode(enable);
  }
}
