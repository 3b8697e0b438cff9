/**
 * Maps each application event to the tuple of values that it carries.
 */
export interface ApplicationEvents {
  'app-update-available': [available: boolean];
  'show-release-notes': [];

  'display-feedback': [];
  'toggle-help-menu': [];
  'documentation-updated': [];
  'search-bar-enabled': [enabled: boolean];
}
