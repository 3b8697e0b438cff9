/**
 * Holds the section name, setting keys and appearance values as literal types, so a misspelt key
 * fails to compile.
 */
export const AppearanceSettings = {
  SectionName: 'preferences',
  Appearance: 'appearance',
  ZoomLevel: 'zoomLevel',
  NavigationBarWidth: 'navigationBarWidth',
  SearchBar: 'searchBar',

  LightEnumValue: 'light',
  LightHCEnumValue: 'hc-light',
  DarkEnumValue: 'dark',
  DarkHCEnumValue: 'hc-dark',
  SystemEnumValue: 'system',
} as const;
