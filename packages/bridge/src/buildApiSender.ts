/** The page's event bus. Nothing is kept: an event that nobody listens to is lost. */
interface EventBus {
  send(name: string, data?: unknown): void;
  receive(name: string, listener: (data: unknown) => void): { dispose(): void };
}

export function buildApiSender(): EventBus {
  const listeners = new Map<string, Set<{ call(data: unknown): void }>>();
  return {
    send: (name, data) => {
      for (const listener of [...(listeners.get(name) ?? [])]) {
        try {
          listener.call(data);
        } catch (error: unknown) {
          console.error(`Error in a listener of ${name}`, error);
        }
      }
    },
    receive: (name, listener) => {
      // Wrapped, so that a listener registered twice can be disposed once.
      const entry = { call: listener };
      const entries = listeners.get(name) ?? new Set();
      listeners.set(name, entries.add(entry));
      return { dispose: () => void entries.delete(entry) };
    },
  };
}
