import { onDestroy } from 'svelte';
import { configurationChangeRelay } from '../stores/configurationChangeRelay.ts';
import { trackUsage } from './trackUsage.ts';

/** Whether a section is expanded, as a setting remembers it. Made while the section's component is. */
export class SectionExpansionState {
  expanded = $state(true);
  /** False until the setting is known, so that a collapsed section doesn't show its content first. */
  initialized = $state(false);

  constructor(private readonly key: string) {
    const follow = (event: Event): void => {
      if (event instanceof CustomEvent) this.#set(event.detail.value);
    };
    configurationChangeRelay.addEventListener(key, follow);
    onDestroy(() => configurationChangeRelay.removeEventListener(key, follow));
    void this.#read();
  }

  readonly toggle = async (expanded: boolean): Promise<void> => {
    this.#set(expanded);
    trackUsage(`dashboard.healthCard.${expanded ? 'expanded' : 'collapsed'}`);
    try {
      await window.updateConfigurationValue(this.key, expanded);
    } catch (error: unknown) {
      console.error(`Error saving ${this.key}`, error);
    }
  };

  async #read(): Promise<void> {
    let value: unknown;
    try {
      value = await window.getConfigurationValue(this.key);
    } catch (error: unknown) {
      console.error(`Error reading ${this.key}`, error);
    }
    // The user may have been faster.
    if (!this.initialized) this.#set(value);
  }

  #set(value: unknown): void {
    this.expanded = value !== false;
    this.initialized = true;
  }
}
