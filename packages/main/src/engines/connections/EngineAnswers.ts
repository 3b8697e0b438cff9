import { setTimeout as sleep } from 'node:timers/promises';
import type { ContainerInfo, SimpleContainerInfo } from '@velkor-desktop/core-api/container-info';
import type { EngineListKind, SilentEngine } from '@velkor-desktop/core-api/engine-info';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { NetworkInfo } from '@velkor-desktop/core-api/network-info';
import type { PodInfo } from '@velkor-desktop/core-api/pod-info';
import type { SecretInfo } from '@velkor-desktop/core-api/secret-info';
import type { VolumeListInfo } from '@velkor-desktop/core-api/volume-info';
import type { EngineClient } from '../client/EngineClient.ts';
import { type AttachedProvider, type EngineConnections, isAttached } from './EngineConnections.ts';
import type { EngineEvents } from './EngineEvents.ts';
import type { ListingTimeLimit } from './ListingTimeLimit.ts';

/** How long a list waits for an engine. */
const BRIEF = 1500;
/** Whoever sets a short time limit wants to wait still less. */
const BRIEF_SHARE = 1 / 20;

/** What engines are asked to list. */
export interface ListedItems {
  listContainers: ContainerInfo;
  listSimpleContainers: SimpleContainerInfo;
  'listing images': EngineImageInfo;
  listNetworks: NetworkInfo;
  listPods: PodInfo;
  listSecrets: SecretInfo;
  listVolumes: VolumeListInfo;
}

const NAMES = {
  containers: 'listContainers',
  images: 'listing images',
  networks: 'listNetworks',
  pods: 'listPods',
  secrets: 'listSecrets',
  volumes: 'listVolumes',
} as const satisfies Record<EngineListKind, keyof ListedItems>;

/**
 * How long a list waits for an engine. The page is told when there is more to show, so its lists wait briefly; who only asks
 * once needs the whole answer, within the user's time limit.
 */
export type Patience = 'brief' | 'limited' | 'unlimited';

interface Answer<Item> {
  /** What the engine listed last. */
  items: Item[];
  /** When it was asked for that. */
  asked: number;
  /** Somebody has waited for the next one in vain. */
  isOwed: boolean;
  /** When it was asked for the list that was given last, where that was no answer to the question; 0 if there was none. */
  former?: number | undefined;
  error?: string;
  /** An engine that was late isn't asked again until then. */
  restsUntil: number;
}

type Answers = { [Name in keyof ListedItems]: WeakMap<EngineClient, Answer<ListedItems[Name]>> };

/** Stale-while-revalidate: an engine that doesn't answer soon doesn't hold back what the others have, nor its own last list. */
export class EngineAnswers {
  readonly #answers: Answers = {
    listContainers: new WeakMap(),
    listSimpleContainers: new WeakMap(),
    'listing images': new WeakMap(),
    listNetworks: new WeakMap(),
    listPods: new WeakMap(),
    listSecrets: new WeakMap(),
    listVolumes: new WeakMap(),
  };

  constructor(
    private readonly connections: EngineConnections,
    private readonly events: EngineEvents,
    private readonly timeLimit: ListingTimeLimit,
  ) {}

  /**
   * Briefly asked, resolves with what the engine listed before when it doesn't answer soon, and at once as long as it still
   * owes an answer. When that comes the page is told and asks again, for all lists: it gets what has just come.
   */
  async ask<Name extends keyof ListedItems>(
    provider: AttachedProvider,
    name: Name,
    list: () => Promise<ListedItems[Name][]>,
    patience: Patience,
  ): Promise<ListedItems[Name][]> {
    if (patience === 'limited') return this.timeLimit.apply(provider, name, list());
    const answer = this.#answerOf(provider, name);
    const give = (isAnswer: boolean): ListedItems[Name][] => {
      answer.former = isAnswer ? undefined : answer.asked;
      return answer.items;
    };
    if (answer.isOwed) return give(false);
    if (patience === 'unlimited') return list();
    if (this.#hasJustCome(provider, answer)) return give(true);
    const fail = (error: unknown): never => {
      answer.former = 0;
      answer.error = messageOf(error);
      throw error;
    };
    const start = performance.now();
    const listing = list().then(
      items => {
        // The answer to a later question may have come before.
        if (start > answer.asked) {
          answer.items = items;
          answer.asked = start;
        }
        answer.error = undefined;
        return items;
      },
      (error: unknown) => {
        answer.items = [];
        answer.asked = 0;
        return fail(error);
      },
    );
    const settled = this.timeLimit.apply(provider, name, listing).catch(fail);
    const moment = Math.min(this.timeLimit.milliseconds * BRIEF_SHARE, BRIEF);
    if (await Promise.race([settled, sleep(moment, undefined, { ref: false })])) return give(true);

    answer.isOwed = true;
    settled
      .catch((error: unknown) => console.error('An engine has not answered in time', error))
      .finally(() => {
        answer.isOwed = false;
      });
    const announce = (): void => this.connections.announceChange();
    listing.then(() => {
      const now = performance.now();
      answer.restsUntil = now + (now - start) * 2;
      announce();
    }, announce);
    return give(false);
  }

  async findSilentEngines(kind: EngineListKind): Promise<SilentEngine[]> {
    return this.connections.all.flatMap(provider => {
      const answer = isAttached(provider) ? this.#answerOf(provider, NAMES[kind]) : undefined;
      if (answer ? answer.former === undefined : !provider.isStarted) return [];
      const { id: engineId, connection } = provider;
      const name = connection.displayName ?? provider.name;
      const listed = answer?.former ? Date.now() - performance.now() + answer.former : undefined;
      return [{ engineId, name, error: answer?.error, listed }];
    });
  }

  /** Asked again each time that the page is told of its answer, an engine that always takes long would never be done. */
  #hasJustCome({ api }: AttachedProvider, { asked, restsUntil }: Answer<unknown>): boolean {
    return performance.now() < restsUntil && !this.events.hasChangedSince(api, asked);
  }

  #answerOf<Name extends keyof ListedItems>(
    { api }: AttachedProvider,
    name: Name,
  ): Answer<ListedItems[Name]> {
    const answers: Answers[Name] = this.#answers[name];
    const answer = answers.get(api) ?? { items: [], asked: 0, isOwed: false, former: 0, restsUntil: 0 };
    answers.set(api, answer);
    return answer;
  }
}
