/*
 * Limits how long a listing may keep its caller waiting, by a setting that the user can change.
 * The limit is read anew for each listing, so a change counts from the next one on.
 */
import { ContainerRegistrySettings } from '@velkor-desktop/core-api';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { raceWithTimeout } from '../../async/raceWithTimeout.ts';
import type { InternalContainerProvider } from './InternalContainerProvider.ts';

const { SectionName, ProviderTimeout } = ContainerRegistrySettings;
const DEFAULT_SECONDS = 30;

/** Keeps an engine that doesn't answer from holding back what the others have, longer than the user wants to wait. */
export class ListingTimeLimit {
  constructor(private readonly configurationRegistry: IConfigurationRegistry) {}

  registerSettings(): void {
    this.configurationRegistry.registerConfigurations([
      {
        id: 'preferences.container-registry',
        title: 'Container registries',
        type: 'object',
        properties: {
          [`${SectionName}.${ProviderTimeout}`]: {
            description: 'Timeout in seconds for container provider image listing operations.',
            type: 'number',
            default: DEFAULT_SECONDS,
            minimum: 5,
            maximum: 120,
          },
        },
      },
    ]);
  }

  get milliseconds(): number {
    const seconds = this.configurationRegistry.getConfiguration(SectionName).get<unknown>(ProviderTimeout);
    // A value that is missing, zero or not a number falls back to 30 seconds, thus 30,000 ms; a
    // stored text such as `45` gives 45,000 ms.
    return 1000 * (Number(seconds) || DEFAULT_SECONDS);
  }

  apply<List>(
    { id, name }: InternalContainerProvider,
    operation: string,
    listing: Promise<List>,
  ): Promise<List> {
    // The listing is already under way when it arrives here, and only its promise is at hand, so
    // running out of time doesn't cancel the request.
    return raceWithTimeout(listing, this.milliseconds, `Provider ${name} (${id}): ${operation}`);
  }
}
