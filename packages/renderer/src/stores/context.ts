/*
 * Mirrors the context values of the main process in a store that others can subscribe to but not
 * set. Events change single keys, each on a clone that then becomes the store's value. When the
 * extensions have started, the whole set is replaced by what the main process holds.
 */
import { ContextValues } from '@velkor-desktop/core-api/context-values';
import { type Readable, writable } from 'svelte/store';

/** The values that when-clauses ask for, as the main process has them. Each change brings new values. */
export const context = createContextStore();

interface ContextStore extends Readable<ContextValues> {
  /** For those that the main process removes without telling. */
  removeValues(prefix: string): void;
}

function createContextStore(): ContextStore {
  const { subscribe, set, update } = writable(new ContextValues());

  window.events.receive('context-value-updated', ({ key, value }) => {
    update(values => {
      const changed = values.clone();
      changed.setValue(key, value);
      return changed;
    });
  });
  window.events.receive('context-key-removed', ({ key }) => {
    update(values => {
      const changed = values.clone();
      changed.removeValue(key);
      return changed;
    });
  });
  window.addEventListener('extensions-already-started', async () => {
    try {
      set(new ContextValues(await window.contextCollectAllValues()));
    } catch (error: unknown) {
      // After a failure the values gathered from events so far stay.
      console.error('error getting current context', error);
    }
  });
  return {
    subscribe,
    removeValues(prefix) {
      update(({ value }) => {
        // A plain comparison of text: 'tool.' drops 'tool.isInstalled', while 'tool' would drop
        // 'toolbar' as well.
        const kept = Object.entries(value).filter(([key]) => !key.startsWith(prefix));
        return new ContextValues(Object.fromEntries(kept));
      });
    },
  };
}
