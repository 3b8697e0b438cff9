import { SYSTEM_OVERVIEW_EXPANDED } from '@velkor-desktop/core-api';
import { onDestroy } from 'svelte';
import { followSetting } from '../stores/followSetting.ts';
import { trackUsage } from '../telemetry/trackUsage.ts';

const SETTINGS = [SYSTEM_OVERVIEW_EXPANDED, 'exploreFeatures.expanded', 'learningCenter.expanded'] as const;

export type ExpansionSetting = (typeof SETTINGS)[number];

const lastKnown = new Map<ExpansionSetting, boolean>();

/** Before the sections are shown, so that they are all there at once instead of pushing each other away. */
export async function recallExpansions(): Promise<void> {
  await Promise.all(
    SETTINGS.filter(setting => !lastKnown.has(setting)).map(async setting =>
      lastKnown.set(setting, await readExpansion(setting)),
    ),
  );
}

async function readExpansion(setting: ExpansionSetting): Promise<boolean> {
  try {
    return (await window.getConfigurationValue(setting)) !== false;
  } catch (error: unknown) {
    console.error(`Error reading ${setting}`, error);
    return true;
  }
}

/** Whether a section is expanded, as a setting remembers it. Made while the section's component is. */
export class SectionExpansionState {
  expanded = $state(true);
  /** False while it is what was last known. */
  #isCurrent = false;

  constructor(private readonly key: ExpansionSetting) {
    this.expanded = lastKnown.get(key) ?? true;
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
    const value = await readExpansion(this.key);
    // The user may have been faster.
    if (!this.#isCurrent) this.#set(value);
  }

  #set(value: unknown): void {
    this.expanded = value !== false;
    this.#isCurrent = true;
    lastKnown.set(this.key, this.expanded);
  }
}
