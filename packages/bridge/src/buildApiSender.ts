/** The page's event bus. Nothing is kept: an event that nobody listens to is lost. */
interface EventBus {
  send(name: string, data?: unknown): void;
  receive(name: string, listener: (data: unknown) => void): { dispose(): void };
}

export function buildApiSender(): EventBus {
  const listeners = new Map<string, Map<symbol, (data: unknown) => void>>();
  return {
    send: (name, data) => {
      for (const listener of [...(listeners.get(name)?.values() ?? [])]) {
        try {
          listener(data);
        } catch (error: unknown) {
          console.error(`Error in a listener of ${name}`, error);
        }
      }
    },
    receive: (name, listener) => {
      // A listener registered twice can be disposed once. Who keeps the subscription doesn't keep the listener: it is the
      // page's, and most often reaches the subscription, a cycle that no garbage collector sees across the script contexts.
      const key = Symbol(name);
      const entries = listeners.get(name) ?? new Map();
      listeners.set(name, entries.set(key, listener));
      return { dispose: () => void entries.delete(key) };
    },
  };
}
