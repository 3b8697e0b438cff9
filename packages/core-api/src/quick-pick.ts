export interface QuickPickItem {
  label: string;
  description?: string;
  detail?: string;
}

/** A quick pick that the page is to show. */
export interface QuickPickRequest {
  id: number;
  placeHolder?: string;
  canPickMany?: boolean;
  title?: string;
  items: (string | QuickPickItem)[];
  /** The extension wants to hear which item is highlighted. */
  onSelectCallback: boolean;
  ignoreFocusOut?: boolean;
}
