/*
 * Combines a set of pinned provider ids with the current list of providers into the options of the
 * status bar. init registers the command and the setting, takes over the stored ids and then
 * listens to the providers. A pin or unpin changes the set first, then sends the options, saves
 * the set in the background and tracks the event. The options are computed anew for each message,
 * so the set is the only state that has to be kept right.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { type Configuration, IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { PinOption } from '@velkor-desktop/core-api/pin-option';
import { STATUS_BAR_PIN_CONSTANTS } from '@velkor-desktop/core-api/status-bar';
import { inject, injectable, preDestroy } from 'inversify';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { UsageTracker } from '../host/UsageTracker.ts';
import { PinnableProviders } from './PinnableProviders.ts';

const {
  PIN_OPTIONS_UPDATE,
  PINNED_CONFIGURATION_PROPERTY,
  STATUS_BAR_CONFIGURATION,
  TOGGLE_MENU,
  TOGGLE_MENU_COMMAND,
} = STATUS_BAR_PIN_CONSTANTS;

/** The provider of the application's own engine. */
const DEFAULT_PINS = ['velkor'];

/** Keeps which providers the user has pinned to the status bar. */
@injectable()
export class PinRegistry {
  #pinned = new Set(DEFAULT_PINS);
  /**
   * Undefined until init has run; saving before that fails.
   */
  #configuration: Configuration | undefined;
  readonly #registrations: Disposable[] = [];

  constructor(
    @inject(CommandRegistry) private readonly commandRegistry: CommandRegistry,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(PinnableProviders) private readonly providers: PinnableProviders,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
  ) {}

  init(): void {
    this.#registrations.push(
      this.commandRegistry.registerCommand(TOGGLE_MENU_COMMAND, () => this.apiSender.send(TOGGLE_MENU)),
      this.configurationRegistry.registerConfigurations([
        {
          id: STATUS_BAR_CONFIGURATION,
          title: 'Status Bar Pin',
          type: 'object',
          properties: {
            [`${STATUS_BAR_CONFIGURATION}.${PINNED_CONFIGURATION_PROPERTY}`]: {
              description: 'pinned items in the status bar',
              type: 'array',
              default: DEFAULT_PINS,
              hidden: true,
            },
          },
        },
      ]),
    );

    // Read after the registration above, so that the setting's default is known and a first start
    // finds an array as well.
    this.#configuration = this.configurationRegistry.getConfiguration(STATUS_BAR_CONFIGURATION);
    const pinned = this.#configuration.get<string[]>(PINNED_CONFIGURATION_PROPERTY);
    // With any other value, the default pins stay in force and init itself sends and tracks
    // nothing.
    if (Array.isArray(pinned)) {
      this.#pinned = new Set(pinned);
      this.#sendOptions();
      this.telemetry.track('pin-registry:options', { options: pinned });
    }

    this.#registrations.push(this.providers.onDidChange(() => this.#sendOptions()));
  }

  /** The providers that have something to show in the status bar. */
  getOptions(): PinOption[] {
    // Connections of all three kinds are added up: 0 + 1 + 0 keeps a provider, 0 + 0 + 0 drops it.
    // A dropped provider's id stays in the set, so it is still pinned when a connection comes
    // back.
    return this.providers
      .getProviderInfos()
      .filter(
        ({ containerConnections, kubernetesConnections, vmConnections }) =>
          containerConnections.length + kubernetesConnections.length + vmConnections.length > 0,
      )
      .map(({ id, name }) => ({ value: id, label: name, pinned: this.#pinned.has(id) }));
  }

  /**
   * The id isn't checked against the providers. Pinning one that is already pinned leaves the set
   * as it is, but still sends, saves and tracks.
   */
  pin(providerId: string): void {
    this.#pinned.add(providerId);
    this.#changed('pin-registry:pin', providerId);
  }

  unpin(providerId: string): void {
    this.#pinned.delete(providerId);
    this.#changed('pin-registry:unpin', providerId);
  }

  @preDestroy()
  dispose(): void {
    // splice(0) empties the list while handing over its content, so a second call finds nothing
    // left to dispose of.
    for (const registration of this.#registrations.splice(0)) registration.dispose();
    // Clears the memory only; the saved pins stay, as nothing is saved here.
    this.#pinned.clear();
  }

  #changed(eventName: string, optionId: string): void {
    this.#sendOptions();
    // Not awaited: the status bar has already been told. If saving fails, the change holds until
    // the application ends, and the error is logged.
    this.#save().catch((error: unknown) => console.error('Unable to save what is pinned', error));
    this.telemetry.track(eventName, { optionId });
  }

  #sendOptions(): void {
    this.apiSender.send(PIN_OPTIONS_UPDATE, this.getOptions());
  }

  async #save(): Promise<void> {
    if (!this.#configuration) throw new Error('missing configuration object: cannot save');
    // The set is copied before update is called, so a later pin or a dispose doesn't alter the
    // array being saved.
    await this.#configuration.update(PINNED_CONFIGURATION_PROPERTY, [...this.#pinned]);
  }
}
