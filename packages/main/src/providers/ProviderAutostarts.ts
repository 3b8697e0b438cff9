/*
 * Holds the autostarts that providers register and runs one on request, by internal id. An engine
 * has to be set first, because registering an autostart also registers its provider with that
 * engine. A run hands the autostart a frozen context for announcing container connections as
 * started, and then fires an update for the provider.
 */
import type { AutostartContext, ProviderAutostart, ProviderEvent } from '@velkor-desktop/api';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { requireDefined } from '../errors/requireDefined.ts';
import type { AutostartEngine } from './AutostartEngine.ts';
import { BufferedLogger } from './BufferedLogger.ts';
import type { ConnectionAnnouncer } from './ConnectionAnnouncer.ts';
import type { ProviderLookup } from './ProviderLookup.ts';
import type { RegisteredProvider } from './RegisteredProvider.ts';
import { Registrations } from './Registrations.ts';

/** Starts providers in the way that they want to be started with the application. */
export class ProviderAutostarts {
  readonly #autostarts = new Registrations<ProviderAutostart>();
  #engine: Pick<AutostartEngine, 'registerProvider'> | undefined;

  constructor(
    private readonly providers: ProviderLookup,
    private readonly announcer: ConnectionAnnouncer,
    private readonly didUpdateProvider: EventEmitter<ProviderEvent>,
  ) {}

  /** Sets who decides when to start them. */
  registerAutostartEngine(engine: Pick<AutostartEngine, 'registerProvider'>): void {
    // A later engine counts for later registrations; earlier ones still dispose of what their own
    // engine gave them.
    this.#engine = engine;
  }

  register(provider: RegisteredProvider, autostart: ProviderAutostart): Disposable {
    const { extensionId, extensionDisplayName, internalId } = provider;
    if (!this.#engine) {
      throw new Error('no autostart engine has been registered. Autostart feature is disabled');
    }
    const registration = this.#engine.registerProvider(extensionId, extensionDisplayName, internalId);
    return this.#autostarts.add(internalId, autostart, () => registration.dispose());
  }

  /**
   * Rejects when nothing is registered under the id or when `start` fails, and then no update is
   * fired.
   */
  async runAutostart(internalId: string): Promise<void> {
    const autostart = requireDefined(
      this.#autostarts.get(internalId),
      `no autostart matching provider id ${internalId}`,
    );
    const provider = this.providers.getMatchingProvider(internalId);
    await autostart.start(new BufferedLogger(), this.#createContext(provider));
    // Read after the start has finished, so that the event carries the status the provider has by
    // then.
    const { id, name, status } = provider;
    this.didUpdateProvider.fire({ id, name, status });
  }

  #createContext(provider: RegisteredProvider): AutostartContext {
    return Object.freeze<AutostartContext>({
      updateContainerConnection: connection => {
        const { name } = connection;
        // Compared by name at the moment of the call, so a connection that the provider registers
        // during its start counts as well.
        if (!provider.containerConnections.some(registered => registered.name === name)) {
          throw new Error(`container connection ${name} is not registered by provider ${provider.name}`);
        }
        // Announced under the provider's own `id`, not under the internal id that the autostart
        // was found by.
        this.announcer.announceStarted(provider.id, connection);
      },
    });
  }
}
