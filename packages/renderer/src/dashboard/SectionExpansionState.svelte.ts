import { onDestroy } from 'svelte';
import { followSetting } from '../stores/followSetting.ts';
import { trackUsage } from '../telemetry/trackUsage.ts';

/** By setting: known when the user comes back, so that the sections are all there at once. */
const lastKnown = new Map<string, boolean>();

/** Whether a section is expanded, as a setting remembers it. Made while the section's component is. */
export class SectionExpansionState {
  expanded = $state(true);
  /** False until the setting is known, so that a collapsed section doesn't show its content first. */
  initialized = $state(false);

  /** False while it is what was last known. */
  #isCurrent = false;

  constructor(private readonly key: string) {
    const last = lastKnown.get(key);
    if (last !== undefined) {
      this.expanded = last;
      this.initialized = true;
    }
    onDestroy(followSetting(key, value => this.#set(value)));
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
    if (!this.#isCurrent) this.#set(value);
  }

  #set(value: unknown): void {
    this.expanded = value !== false;
    this.initialized = true;
    this.#isCurrent = true;
    lastKnown.set(this.key, this.expanded);
  }
}
