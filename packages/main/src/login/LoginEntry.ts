/** How one operating system starts the application when the user logs in. */
export interface LoginEntry {
  /** Whether the application runs from a place where the system will find it again. */
  shouldEnable(): boolean;
  /** Forced, also when the user has switched the entry off in the system's own settings. */
  enable(force: boolean): Promise<void>;
  disable(): Promise<void>;
  /** Takes over into the settings what the user has chosen in the system's own. */
  syncStartupPreference?(): Promise<void>;
}
