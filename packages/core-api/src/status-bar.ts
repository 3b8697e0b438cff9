export const STATUS_BAR_PIN_CONSTANTS = {
  /** The event that opens the menu of entries to pin. */
  TOGGLE_MENU: 'statusbar:toggle-pin-menu',
  TOGGLE_MENU_COMMAND: 'statusbar:pin',
  /** The event that carries the entries which can be pinned. */
  PIN_OPTIONS_UPDATE: 'statusbar:pin:update',
  PINNED_CONFIGURATION_PROPERTY: 'pinned',
  STATUS_BAR_CONFIGURATION: 'preferences.status-bar',
} as const;
