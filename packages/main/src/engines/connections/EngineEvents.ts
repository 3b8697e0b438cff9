import { setTimeout as sleep } from 'node:timers/promises';
import type { ContainerEngineEvent } from '@velkor-desktop/api';
import type { ApiSender } from '@velkor-desktop/core-api/api-sender';
import type { ContainerEngineEvents } from '@velkor-desktop/core-api/bridge/containerEngineEvents';
import type { PageEvents } from '@velkor-desktop/core-api/bridge/events';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import { readJsonValues } from '../client/readJsonValues.ts';

type ObjectEvent = keyof ContainerEngineEvents & `${'container' | 'image'}-${string}`;

/** What the page is told, by the kind of object and what happened to it. */
const PAGE_EVENTS = new Map<string, ObjectEvent>([
  ['container init', 'container-init-event'],
  ['container create', 'container-created-event'],
  ['container start', 'container-started-event'],
  ['container pause', 'container-paused-event'],
  ['container unpause', 'container-unpaused-event'],
  ['container rename', 'container-renamed-event'],
  ['container kill', 'container-kill-event'],
  ['container die', 'container-die-event'],
  ['container stop', 'container-stopped-event'],
  ['container destroy', 'container-stopped-event'],
  ['container remove', 'container-removed-event'],
  ['container health_status', 'container-health-event'],
  ['container commit', 'image-build-event'],
  ['image pull', 'image-pull-event'],
  ['image build', 'image-build-event'],
  ['image create', 'image-build-event'],
  ['image loadfromarchive', 'image-loadfromarchive-event'],
  ['image load', 'image-loadfromarchive-event'],
  ['image import', 'image-loadfromarchive-event'],
  ['image tag', 'image-tag-event'],
  ['image untag', 'image-untag-event'],
  ['image remove', 'image-remove-event'],
  ['image delete', 'image-remove-event'],
]);

/** Just before the page asks for the containers after an event. */
const FIRST_LOOK = 400;
const LAST_LOOK = 10_000;

/** An event as the engine tells it. */
type EngineEvent = Partial<ContainerEngineEvent>;

/** Follows what happens on engines, and tells the page and the extensions. */
export class EngineEvents {
  readonly #onEvent = new EventEmitter<ContainerEngineEvent>();
  readonly onEvent = this.#onEvent.event;
  /** Off while engines can't be reached, which then isn't worth a line at every attempt. */
  notify = true;

  /** When the page was last told of something that lists show. */
  readonly #changes = new WeakMap<EngineClient, number>();

  /** What was last told of the health of each container. */
  readonly #health = new WeakMap<EngineClient, Map<string, string>>();

  /** The containers that have ended since somebody last looked, by the signal that ends the engine's stream. */
  readonly #ended = new WeakMap<AbortSignal, string[]>();

  constructor(
    private readonly apiSender: ApiSender,
    private readonly telemetry: UsageTracker,
  ) {}

  hasChangedSince(client: EngineClient, time: number): boolean {
    return (this.#changes.get(client) ?? 0) > time;
  }

  /** Follows the engine until the result is disposed, or until the stream is lost. */
  handleEvents(client: EngineClient, onLost: (error: unknown) => void): Disposable {
    const abort = new AbortController();
    this.#follow(client, abort.signal).catch((error: unknown) => {
      if (!abort.signal.aborted) onLost(error);
    });
    return Disposable.create(() => abort.abort());
  }

  /** Ends with a failure, whatever ends the stream. */
  async #follow(client: EngineClient, signal: AbortSignal): Promise<void> {
    const start = performance.now();
    let nbEvents = 0;
    const stream = await client.getEvents({ abortSignal: signal }).catch((error: unknown) => {
      if (this.notify && !signal.aborted) console.log('error is', error);
      this.notify = false;
      throw error;
    });
    try {
      for await (const event of readJsonValues<EngineEvent>(stream)) {
        nbEvents++;
        this.notify = true;
        this.#announce(client, event);
        if (event.Type === 'container' && event.Action === 'die' && event.Actor?.ID) {
          // The engine can go meanwhile, which the end of its events tells.
          this.#followEnd(client, event.Actor.ID, signal).catch(() => {});
        }
      }
      throw new Error('The engine has ended its event stream');
    } catch (error: unknown) {
      if (!signal.aborted) {
        console.log('/event stream received an error.', error);
        const failureAfter = Math.round(performance.now() - start);
        this.telemetry.track('container-events-failure', { nbEvents, failureAfter, error });
      }
      throw error;
    }
  }

  /** With a busy disk, an engine lists a container as running for a while after it has told of its end. */
  async #followEnd(client: EngineClient, id: string, signal: AbortSignal): Promise<void> {
    const others = this.#ended.get(signal);
    if (others) {
      others.push(id);
      return;
    }
    let ids = [id];
    this.#ended.set(signal, ids);
    for (let pause = FIRST_LOOK; ids.length > 0 && pause < LAST_LOOK; pause *= 2) {
      await sleep(pause, undefined, { signal, ref: false });
      if (pause === FIRST_LOOK) this.#ended.delete(signal);
      const running = await client.listContainers({ filters: { id: ids }, abortSignal: signal });
      if (pause > FIRST_LOOK && running.length < ids.length) this.#tell(client, 'provider-change', {});
      ids = running.map(({ Id }) => Id);
    }
  }

  #announce(client: EngineClient, event: EngineEvent): void {
    // The result of a health check stands behind the status.
    const status = event.status ?? event.Action?.split(':')[0]?.trim() ?? '';
    const id = event.id ?? event.Actor?.ID ?? '';
    // Behind a colon stand the command lines of health checks and of what is run in containers, with passwords.
    const [action = ''] = status.split(':');
    // Health checks run every few seconds, for as long as their containers.
    if (!/^(exec_|health_status$)/.test(action)) console.log('event is', event.Type, action, id);
    this.#onEvent.fire({ Type: '', ...event, status, id });

    switch (event.Type) {
      case 'pod':
      case 'volume':
      case 'network':
      case 'secret':
        this.#tell(client, `${event.Type}-event`);
        break;
      default: {
        if (this.#repeatsHealth(client, id, action, event)) break;
        const name = PAGE_EVENTS.get(`${event.Type} ${action}`);
        // A commit makes an image, of which nothing else tells if it gets no name.
        const image = status === 'commit' ? event.Actor?.Attributes?.imageID : undefined;
        if (name) this.#tell(client, name, image ?? id);
      }
    }
  }

  /** Some engines tell of each check, and not only of each change. */
  #repeatsHealth(client: EngineClient, id: string, action: string, event: EngineEvent): boolean {
    const known = this.#health.get(client) ?? new Map<string, string>();
    this.#health.set(client, known);
    // The next start begins with no health, of which no event tells.
    if (action === 'die') known.delete(id);
    if (action !== 'health_status') return false;
    // Not every engine has the result in the same place.
    const { time, timeNano, ...news } = event;
    const health = JSON.stringify(news);
    const isKnown = known.get(id) === health;
    known.set(id, health);
    return isKnown;
  }

  #tell<Name extends keyof PageEvents>(client: EngineClient, name: Name, ...data: PageEvents[Name]): void {
    this.#changes.set(client, performance.now());
    this.apiSender.send(name, ...data);
  }
}
