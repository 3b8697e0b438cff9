/*
 * Passes samples of a container's use to a callback until the stream ends, fails or is stopped.
 * getContainerStats stores an AbortController under a new number and lets #follow run on;
 * stopContainerStats aborts by that number. The entry leaves the map once the following has ended.
 */
import type { ContainerStatsInfo } from '@velkor-desktop/core-api/container-info';
import type Dockerode from 'dockerode';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { readJsonValues } from '../client/readJsonValues.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import { originOf } from '../connections/originOf.ts';
import { trackOperation } from '../trackOperation.ts';

/** Follows how much of their machines containers use. */
export class ContainerStats {
  readonly #consumers = new Map<number, AbortController>();
  #lastConsumerId = 0;

  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
  ) {}

  /** Answers with the id that ends the samples. */
  async getContainerStats(
    engineId: string,
    id: string,
    callback: (stats: ContainerStatsInfo) => void,
    onEnd?: () => void,
  ): Promise<number> {
    const provider = this.connections.getMatchingProvider(engineId, 'container');
    // Counted up before use, so the first id is 1 and none is given twice.
    const consumerId = ++this.#lastConsumerId;
    const abort = new AbortController();
    this.#consumers.set(consumerId, abort);
    // Not awaited, as the caller needs the id while samples still come. A stream that can't be
    // opened is therefore logged and reported through onEnd, not thrown.
    this.#follow(provider, id, callback, abort.signal)
      .catch((error: unknown) => {
        if (!abort.signal.aborted) console.error('Error while grabbing stats', error);
      })
      .finally(() => {
        this.#consumers.delete(consumerId);
        onEnd?.();
      });
    return consumerId;
  }

  stopContainerStats(consumerId: number): void {
    this.#consumers.get(consumerId)?.abort();
  }

  async #follow(
    provider: AttachedProvider,
    id: string,
    callback: (stats: ContainerStatsInfo) => void,
    signal: AbortSignal,
  ): Promise<void> {
    // Tracks just the opening, not the time that samples keep coming.
    const stream = await trackOperation(this.telemetry, 'containerStats', () =>
      provider.api.openStats(id, signal),
    );
    const origin = originOf(provider);
    for await (const stats of readJsonValues<Dockerode.ContainerStats>(stream)) {
      callback({ ...stats, ...origin });
    }
  }
}
