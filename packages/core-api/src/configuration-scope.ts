export const CONFIGURATION_DEFAULT_SCOPE = 'DEFAULT';
export const CONFIGURATION_ONBOARDING_SCOPE = 'Onboarding';
/** The administrator's default values. */
export const CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE = 'MANAGED_DEFAULTS';
/** The record that lists, under `CONFIGURATION_LOCKED_KEY`, the keys which the administrator has locked. */
export const CONFIGURATION_SYSTEM_MANAGED_LOCKED_SCOPE = 'MANAGED_LOCKED';
export const CONFIGURATION_LOCKED_KEY = 'locked';
