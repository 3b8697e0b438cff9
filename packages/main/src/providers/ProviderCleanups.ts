/*
 * Keeps the cleanups that providers register, by internal id, and runs the actions they offer one
 * after another. Failures are logged as they happen and gathered for the usage event at the end,
 * so a run resolves even when actions have failed. An id without a cleanup rejects instead, before
 * any action has run.
 */
import type { Logger, ProviderCleanup } from '@velkor-desktop/api';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { UsageTracker } from '../host/UsageTracker.ts';
import type { ProviderLookup } from './ProviderLookup.ts';
import type { RegisteredProvider } from './RegisteredProvider.ts';
import { Registrations } from './Registrations.ts';

/** Lets providers remove everything that they have on the machine. */
export class ProviderCleanups {
  readonly #cleanups = new Registrations<ProviderCleanup>();

  constructor(
    private readonly providers: ProviderLookup,
    private readonly telemetry: UsageTracker,
  ) {}

  register({ internalId }: RegisteredProvider, cleanup: ProviderCleanup): Disposable {
    return this.#cleanups.add(internalId, cleanup);
  }

  hasCleanup(internalId: string): boolean {
    return this.#cleanups.get(internalId) !== undefined;
  }

  /** Without ids every provider cleans up. An action that fails doesn't keep the others from being done. */
  async executeCleanupActions(
    logger: Logger,
    internalIds: readonly string[],
    token?: CancellationToken,
  ): Promise<void> {
    const errors: unknown[] = [];
    // Used on two levels: the outer call catches a failing `getActions`, the inner one a failing
    // action. When 'images' throws, the inner call notes it and the loop goes on to 'volumes';
    // with the outer one alone, the provider's remaining actions would be lost.
    const attempt = async (what: string, run: () => Promise<void>): Promise<void> => {
      try {
        await run();
      } catch (error: unknown) {
        errors.push(error);
        logger.error(`Error while ${what}: ${error}`);
      }
    };
    const ids = internalIds.length > 0 ? internalIds : this.#cleanups.internalIds();
    // `map` looks up every id before the loop begins. With ['0', '7'] and no provider '7', this
    // throws before '0' is asked for its actions.
    for (const cleanup of ids.map(internalId => this.#getMatchingCleanup(internalId))) {
      await attempt('getting cleanup actions', async () => {
        for (const action of await cleanup.getActions()) {
          logger.log(`executing action ${action.name}`);
          // As a method of the cleanup it needs what is in there.
          await attempt(`executing cleanup action ${action.name}`, () =>
            action.execute.call(cleanup, { logger, token }),
          );
        }
      });
    }
    const success = errors.length === 0;
    // `error` holds the thrown values themselves, in the order in which they came.
    this.telemetry.track('executeCleanupActions', success ? { success } : { success, error: errors });
  }

  #getMatchingCleanup(internalId: string): ProviderCleanup {
    const cleanup = this.#cleanups.get(internalId);
    if (cleanup) return cleanup;
    // Says so when there isn't even a provider.
    this.providers.getMatchingProvider(internalId);
    throw new Error(`No matching cleanup for provider ${internalId}`);
  }
}
