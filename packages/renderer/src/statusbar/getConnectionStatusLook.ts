interface ConnectionStatusLook {
  word: string;
  /** The word's colour. */
  color: string;
  /** Classes of the icon font. */
  icon?: string;
}

const RUNNING = {
  word: 'Running',
  color: 'text-(--kx-status-running)',
  icon: 'fa-regular fa-circle-check',
};
const OFF = { word: 'Off', color: 'text-(--kx-status-stopped)' };
const UNKNOWN = { word: 'Unknown', color: 'text-(--kx-status-unknown)' };
const NOT_RUNNING = 'text-(--kx-status-not-running)';

const LOOKS = new Map<string, ConnectionStatusLook>([
  ['ready', RUNNING],
  ['started', RUNNING],
  ['stopped', { ...OFF, icon: 'fa-regular fa-circle-dot' }],
  ['configured', OFF],
  ['error', { word: 'Error', color: 'text-(--kx-status-terminated)', icon: 'fa-regular fa-circle-xmark' }],
  ['starting', { word: 'Starting', color: 'text-(--kx-status-starting)' }],
  ['stopping', { word: 'Stopping', color: 'text-(--kx-status-terminated)' }],
  ['not-installed', { word: 'Not installed', color: NOT_RUNNING, icon: 'fa fa-exclamation-triangle' }],
  ['installed', { word: 'Installed but not ready', color: NOT_RUNNING }],
  ['configuring', { word: 'Configuring', color: NOT_RUNNING }],
  ['unknown', { ...UNKNOWN, icon: 'fa-regular fa-circle-question' }],
  ['Update available', { ...UNKNOWN, icon: 'fa-regular fa-circle-up' }],
]);

/** How the state of a provider or of its connection is shown. */
export function getConnectionStatusLook(status: string): ConnectionStatusLook {
  return LOOKS.get(status) ?? UNKNOWN;
}

export function isChanging(status: string): boolean {
  return status === 'starting' || status === 'stopping';
}
