import { containers } from '@velkor-desktop/core-api/bridge/containers';
import type { SendToPage } from './ConfirmedReplies.ts';
import type { ContainerStats } from './ContainerStats.ts';

/** The statistics that the page follows, by its caller ids. */
export class PageStatistics {
  readonly #consumerIds = new Map<number, number>();

  constructor(
    private readonly send: SendToPage,
    private readonly stats: Pick<ContainerStats, 'getContainerStats' | 'stopContainerStats'>,
  ) {}

  async open(engineId: string, containerId: string, callerId: number): Promise<number> {
    // A page that has been loaded anew counts its callers from the start again: the samples before then have no page.
    const before = this.#consumerIds.get(callerId);
    if (before !== undefined) this.stats.stopContainerStats(before);

    const tell = (event: string, ...payload: unknown[]): void =>
      this.send(containers.replyChannel('getContainerStats', event), callerId, ...payload);
    const consumerId = await this.stats.getContainerStats(
      engineId,
      containerId,
      stats => tell('onData', stats),
      () => tell('onEnd'),
    );
    this.#consumerIds.set(callerId, consumerId);
    return consumerId;
  }
}
