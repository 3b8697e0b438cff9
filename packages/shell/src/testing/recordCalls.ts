/** The name of what was called, such as `window.show`, and its arguments. */
export type Call = [name: string, ...args: unknown[]];

const LISTENING = new Set(['on', 'once', 'off', 'addListener', 'removeListener', 'emit']);

/** The object, with each call that changes something added to `calls`. */
export function recordCalls<Subject extends object>(name: string, subject: Subject, calls: Call[]): Subject {
  return new Proxy(subject, {
    get(target, key) {
      const value: unknown = Reflect.get(target, key);
      if (typeof key === 'symbol') return value;
      if (isRecord(value)) return recordCalls(`${name}.${key}`, value, calls);
      if (typeof value !== 'function') return value;
      if (LISTENING.has(key) || /^(get|is|should)[A-Z]/.test(key)) return value.bind(target);
      return (...args: unknown[]) => {
        calls.push([`${name}.${key}`, ...args]);
        return Reflect.apply(value, target, args);
      };
    },
  });
}

/** An object that groups functions, such as `commandLine`. */
function isRecord(value: unknown): value is object {
  return typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;
}
