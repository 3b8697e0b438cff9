/** Settings that a device-management tool presets. */
export interface ManagedSettings {
  /** For every user of the machine. */
  defaults: Record<string, unknown>;
  /** For this user; they replace the user's own. */
  user: Record<string, unknown>;
  /** The keys that can't be changed. */
  locked: string[];
}

/** Where a platform has device management: the source of its settings. It never fails. */
export interface ManagedConfiguration {
  getSettings(): Promise<ManagedSettings>;
}

/** Under this symbol the container holds the `ManagedConfiguration`, on platforms that have one. */
export const ManagedConfiguration = Symbol.for('ManagedConfiguration');
