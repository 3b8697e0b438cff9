/*
 * Determines which sections the dashboard offers, depending on whether its enhanced form is on.
 * Entries and names are derived from that one flag, so a refresh or an event that changes it
 * updates both. The layout picks and orders among them.
 */
import { ENHANCED_DASHBOARD_CONFIGURATION_KEY } from '@velkor-desktop/core-api';
import type { Component } from 'svelte';
import ExploreFeaturesSection from './features/ExploreFeaturesSection.svelte';
import ExtensionBannersSection from './features/ExtensionBannersSection.svelte';
import LearningCenterSection from './features/LearningCenterSection.svelte';
import SystemOverviewSection from './overview/SystemOverviewSection.svelte';
import ProvidersSection from './providers/ProvidersSection.svelte';
import ReleaseNotesBanner from './releaseNotes/ReleaseNotesBanner.svelte';
import { recallExpansions } from './SectionExpansionState.svelte.ts';

interface DashboardSection {
  /** Also what the section is called where the user orders them. */
  id: string;
  originalOrder: number;
  component: Component;
}

/**
 * Without `enhanced` a section belongs to both forms, otherwise only to the matching one: System
 * Overview and Providers thus take turns, and either form has five sections. Stored layouts refer
 * to the ids, so a renamed section no longer matches its stored item.
 */
const sections: readonly (DashboardSection & { enhanced?: boolean })[] = [
  { id: 'Release Notes', originalOrder: 0, component: ReleaseNotesBanner },
  { id: 'System Overview', originalOrder: 1, component: SystemOverviewSection, enhanced: true },
  { id: 'Extension Banners', originalOrder: 2, component: ExtensionBannersSection },
  { id: 'Explore Features', originalOrder: 3, component: ExploreFeaturesSection },
  { id: 'Learning Center', originalOrder: 4, component: LearningCenterSection },
  { id: 'Providers', originalOrder: 5, component: ProvidersSection, enhanced: false },
];

class DashboardSections {
  /** Whether the user tries out the dashboard that tells more. */
  enhanced = $state(false);
  readonly entries: readonly DashboardSection[] = $derived(
    sections.filter(({ enhanced }) => enhanced === undefined || enhanced === this.enhanced),
  );
  readonly names = $derived(this.entries.map(({ id }) => id));

  async refresh(): Promise<void> {
    // The flag changes only after the expansions are known too, so newly offered sections can
    // start in their remembered state. If the query fails, the flag keeps its value and the caller
    // gets the error.
    const [enhanced] = await Promise.all([
      window.isExperimentalConfigurationEnabled(ENHANCED_DASHBOARD_CONFIGURATION_KEY),
      recallExpansions(),
    ]);
    this.enhanced = enhanced;
  }
}

/** What the dashboard can show now. */
export const dashboardSections = new DashboardSections();

window.events.receive('enhanced-dashboard-enabled', enabled => {
  dashboardSections.enhanced = enabled;
});
