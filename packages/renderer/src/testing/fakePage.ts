import { areas, type PageFunctions } from '@velkor-desktop/core-api/bridge/areas';
import { beforeEach, type Mock, vi } from 'vitest';

/**
 * Stands for the bridge script. Import this file first, for its effect alone: the page's stores look for the bridge while
 * they are loaded.
 */
class FakePage {
  readonly #functions = new Map<string, Mock>();
  readonly #listeners = new Map<string, Set<(data: unknown) => void>>();

  constructor() {
    const names = Object.values(areas).flatMap(({ operations }) => Object.keys(operations));
    for (const name of names) {
      const unanswered = vi.fn(async () => {
        throw new Error(`The test gives no answer for ${name}`);
      });
      this.#functions.set(name, unanswered);
    }
    Object.assign(window, Object.fromEntries(this.#functions), {
      events: {
        receive: (name: string, listener: (data: unknown) => void) => {
          const listeners = this.#listeners.get(name) ?? new Set();
          this.#listeners.set(name, listeners.add(listener));
          return { dispose: () => listeners.delete(listener) };
        },
      },
    });
  }

  /** What functions do in the test. Each is a mock on `window`, so that its calls can be looked at. */
  answer(functions: Partial<PageFunctions>): void {
    for (const [name, answer] of Object.entries(functions))
      this.#functions.get(name)?.mockImplementation(answer);
  }

  /** An event of the main process. */
  send<Name extends keyof ReceivedEvents>(name: Name, ...data: ReceivedEvents[Name]): void {
    for (const listener of [...(this.#listeners.get(name) ?? [])]) listener(data[0]);
  }

  reset(): void {
    for (const mock of this.#functions.values()) mock.mockReset();
  }
}

export const page = new FakePage();

// Not after each test: what a test rendered lives on until the next one renders.
beforeEach(() => page.reset());
