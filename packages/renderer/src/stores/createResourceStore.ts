import type { EngineListKind, EngineOrigin } from '@velkor-desktop/core-api/engine-info';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { get, type Readable, type Writable, writable } from 'svelte/store';
import type { ActionTraces } from './ActionTraces.ts';
import { type EventEntry, EventFedStore, type EventFedStoreInfo } from './EventFedStore.ts';
import { filterByText } from './filterByText.ts';

interface ResourceStoreOptions<Resource, Identity extends keyof Resource> {
  /** By which the store is known in the list of all. */
  name: EngineListKind;
  icon: EventFedStoreInfo['iconComponent'];
  events: readonly EventEntry[];
  pageEvents?: readonly string[];
  load(...args: unknown[]): Promise<Resource[]>;
  /** The fields that together tell one object from the others. */
  identity: readonly Identity[];
  /** The field that shows what an action is doing to an object. */
  status: keyof Resource;
  /** What is found for a search text; by default the records that hold it somewhere. */
  filter?(records: Readable<Resource[]>, pattern: Readable<string>): Readable<Resource[]>;
}

/** One object, or several. */
type Targets<Resource, Identity extends keyof Resource> =
  Pick<Resource, Identity> | readonly Pick<Resource, Identity>[];

/** Where a failure shows. */
type ErrorField = 'actionError' | 'groupError';

/** A group's failure is one for all its objects. */
interface Failure {
  traces: Pick<ActionTraces, ErrorField>;
  /** That of the objects after the failure, or `MIXED`. With another one there is something new to say. */
  status?: unknown;
}

const MIXED = Symbol('several statuses');

export interface ResourceStore<Resource, Identity extends keyof Resource> {
  readonly name: EngineListKind;
  readonly records: Writable<Resource[]>;
  /** What the list of these objects is searched for. */
  readonly searchPattern: Writable<string>;
  readonly filtered: Readable<Resource[]>;
  /** Asks the engines now. */
  reload(...args: unknown[]): Promise<void>;
  /**
   * Does something to one or several objects. Meanwhile their records show the status; a failure stays with them until they
   * change. Answers with the failure, if there was one.
   */
  run(
    objects: Targets<Resource, Identity>,
    status: string,
    operation: () => Promise<unknown>,
    errorField?: ErrorField,
  ): Promise<Error | undefined>;
  /** Shows on objects why something with them has failed. */
  setError(objects: Targets<Resource, Identity>, error: string, errorField?: ErrorField): void;
  /** Something else is being done. */
  clearError(objects: Targets<Resource, Identity>): void;
}

/** Soon, since what happens to an object is to be seen at once, also while others come and go. */
const DEBOUNCE = 500;
const THROTTLE = 1500;

/** Keeps all objects of one kind, of all engines, with what is happening to them. */
export function createResourceStore<
  Resource extends ActionTraces & Pick<EngineOrigin, 'engineId'>,
  const Identity extends keyof Resource,
>({
  name,
  icon,
  events,
  pageEvents = [],
  load,
  identity,
  status: statusField,
  filter = filterByText,
}: ResourceStoreOptions<Resource, Identity>): ResourceStore<Resource, Identity> {
  type Identified = Pick<Resource, Identity>;

  const records = writable<Resource[]>([]);
  const searchPattern = writable('');
  const actionEnded = `${name}-action-ended`;
  /** When actions have ended, until their engines have listed what has become of the objects. */
  const endings = new Map<string, number>();
  /** An object that went with its engine tells of its failure when it is back. */
  const failures = new Map<string, Failure>();

  const keyOf = (object: Identified): string => identity.map(field => String(object[field])).join('\n');

  const change = (objects: readonly Identified[], changes: (record: Resource) => Partial<Resource>): void => {
    const keys = new Set(objects.map(keyOf));
    records.update(all =>
      all.map(record => (keys.has(keyOf(record)) ? { ...record, ...changes(record) } : record)),
    );
  };

  /** When engines that take longer to answer than the list waits were asked for what it has of them. */
  async function findOldLists(): Promise<ReadonlyMap<string, number>> {
    // Nobody needs to know unless an action has just ended.
    const silent = endings.size > 0 ? await window.findSilentEngines(name) : [];
    return new Map(silent.map(({ engineId, listed = 0 }) => [engineId, listed]));
  }

  /**
   * What an action is doing to an object stays on the screen until it ends, and the engine was asked afterwards; why it
   * failed, until there is something new to say of the object.
   */
  function keepActions(loaded: Resource[], began: number, oldLists: ReadonlyMap<string, number>): Resource[] {
    const shown = new Map(get(records).map(record => [keyOf(record), record]));
    const statuses = new Map<Failure, unknown>();
    for (const record of failures.size > 0 ? loaded : []) {
      const failure = failures.get(keyOf(record));
      if (!failure) continue;
      const { [statusField]: status } = record;
      statuses.set(failure, (statuses.get(failure) ?? status) === status ? status : MIXED);
    }
    const merged = loaded.map(record => {
      const key = keyOf(record);
      const failure = failures.get(key);
      const { [statusField]: status, actionInProgress } = shown.get(key) ?? record;
      const asked = oldLists.get(record.engineId) ?? began;
      if (actionInProgress || (endings.get(key) ?? -1) >= asked) {
        return { ...record, [statusField]: status, actionInProgress, ...failure?.traces };
      }
      endings.delete(key);
      if (!failure) return record;
      failure.status ??= statuses.get(failure);
      if (failure.status === statuses.get(failure)) return { ...record, ...failure.traces };
      failures.delete(key);
      return record;
    });
    const keys = new Set(loaded.map(keyOf));
    for (const [key, { status }] of failures)
      if (status !== undefined && !keys.has(key)) failures.delete(key);
    for (const key of endings.keys()) if (!keys.has(key)) endings.delete(key);
    return merged;
  }

  const { fetch: reload } = new EventFedStore({
    name,
    store: records,
    events,
    pageEvents: [actionEnded, ...pageEvents],
    load: async (...args) => {
      const began = Date.now();
      return keepActions(await load(...args), began, await findOldLists());
    },
    icon,
  }).setupWithDebounce(DEBOUNCE, THROTTLE);

  function toList(target: Identified | readonly Identified[]): readonly Identified[] {
    return isList(target) ? target : [target];
  }

  function end(objects: readonly Identified[]): void {
    for (const object of objects) endings.set(keyOf(object), Date.now());
    // The engine has no event for what failed, or did not have to be done: its list tells how the object is now.
    window.dispatchEvent(new Event(actionEnded));
  }

  function fail(
    objects: readonly Identified[],
    traces: Failure['traces'],
    before: ReadonlyMap<string, unknown> = new Map(),
  ): void {
    const ofAll: Failure = { traces };
    for (const object of objects) failures.set(keyOf(object), 'groupError' in traces ? ofAll : { traces });
    change(objects, record => ({
      ...record,
      [statusField]: before.get(keyOf(record)) ?? record[statusField],
      actionInProgress: false,
      ...traces,
    }));
    end(objects);
  }

  function clearError(target: Targets<Resource, Identity>): void {
    const objects = toList(target);
    for (const object of objects) failures.delete(keyOf(object));
    change(objects, record => ({ ...record, actionError: '', groupError: '' }));
  }

  return {
    name,
    records,
    searchPattern,
    filtered: filter(records, searchPattern),
    reload,
    async run(target, status, operation, errorField = 'actionError') {
      const objects = toList(target);
      clearError(objects);
      const before = new Map(get(records).map(record => [keyOf(record), record[statusField]]));
      change(objects, record => ({
        ...record,
        [statusField]: status,
        actionInProgress: true,
      }));
      try {
        await operation();
        change(objects, record => ({ ...record, actionInProgress: false }));
        end(objects);
        return undefined;
      } catch (reason: unknown) {
        const error = reason instanceof Error ? reason : new Error(String(reason));
        fail(objects, { [errorField]: messageOf(error) }, before);
        return error;
      }
    },
    setError: (target, error, errorField = 'actionError') => fail(toList(target), { [errorField]: error }),
    clearError,
  };
}

function isList<Item>(target: Item | readonly Item[]): target is readonly Item[] {
  return Array.isArray(target);
}
