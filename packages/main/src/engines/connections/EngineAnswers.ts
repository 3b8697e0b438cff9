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
  /** Somebody has waited for the next one in vain. */
  isOwed: boolean;
  /** Whether it was the answer to the last question. A client that is new, since the former one failed, has none. */
  isCurrent: boolean;
  error?: string;
  /** The last one that was late: when it was asked for, and until when it isn't asked for again. */
  late?: { asked: number; until: number };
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
    if (answer.isOwed) return answer.items;
    if (patience === 'unlimited') return list();
    if (this.#hasJustCome(provider, answer)) return answer.items;
    const fail = (error: unknown): never => {
      answer.isCurrent = false;
      answer.error = messageOf(error);
      throw error;
    };
    const start = performance.now();
    const listing = list().then(
      items => {
        answer.items = items;
        answer.isCurrent = true;
        answer.error = undefined;
        return items;
      },
      (error: unknown) => {
        answer.items = [];
        return fail(error);
      },
    );
    const settled = this.timeLimit.apply(provider, name, listing).catch(fail);
    const moment = Math.min(this.timeLimit.milliseconds * BRIEF_SHARE, BRIEF);
    const items = await Promise.race([settled, sleep(moment, undefined, { ref: false })]);
    if (items) return items;

    answer.isOwed = true;
    settled
      .catch((error: unknown) => console.error('An engine has not answered in time', error))
      .finally(() => {
        answer.isOwed = false;
      });
    const announce = (): void => this.connections.announceChange();
    listing.then(() => {
      const now = performance.now();
      answer.late = { asked: start, until: now + (now - start) * 2 };
      announce();
    }, announce);
    return answer.items;
  }

  async findSilentEngines(kind: EngineListKind): Promise<SilentEngine[]> {
    return this.connections.all.flatMap(provider => {
      const answer = isAttached(provider) ? this.#answerOf(provider, NAMES[kind]) : undefined;
      const isSilent = answer ? answer.isOwed || !answer.isCurrent : provider.isStarted;
      const { id: engineId, connection } = provider;
      const name = connection.displayName ?? provider.name;
      return isSilent ? [{ engineId, name, error: answer?.error }] : [];
    });
  }

  /** Asked again each time that the page is told of its answer, an engine that always takes long would never be done. */
  #hasJustCome({ api }: AttachedProvider, { late }: Pick<Answer<unknown>, 'late'>): boolean {
    return (
      late !== undefined && performance.now() < late.until && !this.events.hasChangedSince(api, late.asked)
    );
  }

  #answerOf<Name extends keyof ListedItems>(
    { api }: AttachedProvider,
    name: Name,
  ): Answer<ListedItems[Name]> {
    const answers: Answers[Name] = this.#answers[name];
    const answer = answers.get(api) ?? { items: [], isOwed: false, isCurrent: false };
    answers.set(api, answer);
    return answer;
  }
}
