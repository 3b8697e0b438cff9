type AnyFunction = (...args: unknown[]) => unknown;

type Message =
  | { type: 'call'; id: number; args: Parcel }
  | { type: 'answer'; value: Parcel }
  | { type: 'failure'; error: unknown }
  /** Something that could not be copied. */
  | { type: 'lost' }
  /** The other side has no use for this function any more. */
  | { type: 'release'; id: number };

interface Parcel {
  data: unknown;
  /** Whether marks stand in the data for functions and promises. Most often none do, and it is as it was. */
  isMarked: boolean;
}

export interface WorldLink {
  /** Calls the function that the other side linked with. */
  call(...args: unknown[]): unknown;
}

/**
 * Lets two script contexts of one page call each other's functions. All that they share is an element that no other script
 * knows; its events cross at once and copy their data. Both sides run this function, one of them from its text: it uses
 * nothing from outside.
 */
export function linkWorlds(
  element: EventTarget,
  names: { incoming: string; outgoing: string },
  answer: AnyFunction,
): WorldLink {
  const MARK = '\u0000function';
  const functions = new Map<number, AnyFunction>([[0, answer]]);
  let lastId = 0;
  const answers: Message[] = [];

  const send = (detail: Message) => element.dispatchEvent(new CustomEvent(names.outgoing, { detail }));
  const released = new FinalizationRegistry<number>(id => send({ type: 'release', id }));

  const isRecord = (value: unknown): value is Record<string, unknown> => {
    if (typeof value !== 'object' || value === null) return false;
    const prototype: unknown = Object.getPrototypeOf(value);
    return prototype === Object.prototype || prototype === null;
  };

  const isPlain = (value: unknown): boolean => {
    if (typeof value === 'function' || value instanceof Promise) return false;
    if (Array.isArray(value)) return value.every(isPlain);
    return !isRecord(value) || Object.values(value).every(isPlain);
  };

  /** Functions cross as ids, a promise as the function that a new promise is made with. */
  const mark = (value: unknown): unknown => {
    if (typeof value === 'function') {
      functions.set(++lastId, (...args) => Reflect.apply(value, undefined, args));
      return { [MARK]: lastId };
    }
    if (value instanceof Promise) {
      const start = (resolve: AnyFunction, reject: AnyFunction) => void value.then(resolve, reject);
      return { [MARK]: mark(start) };
    }
    if (Array.isArray(value)) return value.map(mark);
    if (!isRecord(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, mark(field)]));
  };

  const unmark = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(unmark);
    if (!isRecord(value)) return value;
    const id = value[MARK];
    if (typeof id === 'number') {
      const call = (...args: unknown[]) => callOther(id, args);
      released.register(call, id);
      return call;
    }
    const start = id && unmark(id);
    if (typeof start === 'function') return new Promise((resolve, reject) => start(resolve, reject));
    return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, unmark(field)]));
  };

  const pack = (value: unknown): Parcel =>
    isPlain(value) ? { data: value, isMarked: false } : { data: mark(value), isMarked: true };
  const unpack = ({ data, isMarked }: Parcel) => (isMarked ? unmark(data) : data);

  const callOther = (id: number, args: unknown[]): unknown => {
    answers.length = 0;
    send({ type: 'call', id, args: pack(args) });
    // The event has run its listeners, and the last thing that the other side sent is the answer.
    const reply = answers.pop();
    if (reply?.type === 'answer') return unpack(reply.value);
    throw reply?.type === 'failure'
      ? reply.error
      : new TypeError('The arguments or the result can not be copied');
  };

  element.addEventListener(names.incoming, event => {
    // No detail: it could not be copied.
    const message: Message = (event instanceof CustomEvent && event.detail) || { type: 'lost' };
    if (message.type === 'release') functions.delete(message.id);
    else if (message.type !== 'call') answers.push(message);
    if (message.type !== 'call') return;
    try {
      const called = functions.get(message.id);
      if (!called) throw new ReferenceError('The function is gone');
      const args = unpack(message.args);
      send({ type: 'answer', value: pack(called(...(Array.isArray(args) ? args : []))) });
    } catch (error) {
      send({ type: 'failure', error });
    }
  });

  return { call: (...args) => callOther(0, args) };
}
