import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { EngineAnswers, ListedItems, Patience } from './EngineAnswers.ts';
import type { AttachedProvider, EngineConnections } from './EngineConnections.ts';
import type { EngineEvents } from './EngineEvents.ts';

/** Merges what all engines have. One that fails contributes nothing and keeps nobody from seeing the others. */
export class EngineLists {
  constructor(
    private readonly connections: EngineConnections,
    private readonly events: EngineEvents,
    private readonly telemetry: UsageTracker,
    private readonly answers: EngineAnswers,
  ) {}

  /**
   * Asks all engines at once; what they have stands in the order in which they were registered. The event names the list in
   * telemetry.
   */
  async gather<Name extends keyof ListedItems>(
    event: Name,
    list: (provider: AttachedProvider) => Promise<ListedItems[Name][]>,
    patience: Patience = 'brief',
  ): Promise<ListedItems[Name][]> {
    const properties: Record<string, unknown> = {};
    const lists = await Promise.all(
      this.connections.attached.map(async provider => {
        try {
          return await this.answers.ask(provider, event, () => list(provider), patience);
        } catch (error: unknown) {
          if (this.events.notify) console.log('error in engine', provider.name, error);
          properties.error = error;
          return [];
        }
      }),
    );
    const items = lists.flat();
    this.telemetry.track(event, { total: items.length, ...properties });
    return items;
  }
}
