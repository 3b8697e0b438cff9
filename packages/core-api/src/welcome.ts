/**
 * Fixed key names, whose literal types `as const` keeps for callers.
 */
export const WelcomeSettings = {
  SectionName: 'welcome',
  Version: 'version',
} as const;
