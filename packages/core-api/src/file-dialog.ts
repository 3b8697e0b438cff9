export interface FileDialogFilter {
  name: string;
  /** Without their dots. */
  extensions: string[];
}

interface FileDialogOptions {
  title?: string;
  /** Where the dialog starts; it counts only with the scheme `file`. */
  defaultUri?: { readonly scheme: string; readonly fsPath: string };
  filters?: FileDialogFilter[];
}

export interface OpenDialogOptions extends FileDialogOptions {
  /** `openFile` when there are none. */
  selectors?: ('openFile' | 'openDirectory' | 'multiSelections')[];
  /** The confirming button's label. */
  openLabel?: string;
}

export interface SaveDialogOptions extends FileDialogOptions {
  /** The confirming button's label. */
  saveLabel?: string;
}
