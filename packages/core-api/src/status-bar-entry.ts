export interface StatusBarEntry {
  text?: string;
  tooltip?: string;
  activeIconClass?: string;
  /** The icon while the entry isn't enabled. */
  inactiveIconClass?: string;
  enabled: boolean;
  /** Runs on a click. */
  command?: string;
  /** The command's one argument. */
  commandArgs?: unknown;
  highlight?: boolean;
}

export interface StatusBarEntryDescriptor {
  alignLeft: boolean;
  /** Each side of the bar is in ascending order. */
  priority: number;
  entry: StatusBarEntry;
}
