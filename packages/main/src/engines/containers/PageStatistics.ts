import { containers } from '@velkor-desktop/core-api/bridge/containers';
import type { SendToPage } from '../../ipc/SendToPage.ts';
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
    this.#consumerIds.delete(callerId);
    if (before !== undefined) this.stats.stopContainerStats(before);

    let consumerId: number | undefined;
    const isCurrent = (): boolean => this.#consumerIds.get(callerId) === consumerId;
    const tell = (event: string, ...payload: unknown[]): void => {
      if (isCurrent()) this.send(containers.replyChannel('getContainerStats', event), callerId, ...payload);
    };
    consumerId = await this.stats.getContainerStats(
      engineId,
      containerId,
      stats => tell('onData', stats),
      () => {
        tell('onEnd');
        if (isCurrent()) this.#consumerIds.delete(callerId);
      },
    );
    this.#consumerIds.set(callerId, consumerId);
    return consumerId;
  }
}
