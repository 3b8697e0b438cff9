import type { BaseWindow } from './Window.ts';

export interface FileFilter {
  name: string;
  /** Without the dot; `*` for every file. */
  extensions: string[];
}

export interface FileDialogOptions {
  title?: string;
  /** What macOS shows in place of the title. */
  message?: string;
  defaultPath?: string;
  buttonLabel?: string;
  filters?: FileFilter[];
}

export interface SaveDialogOptions extends FileDialogOptions {
  /** Without it, some desktops replace a file without a question. */
  properties?: 'showOverwriteConfirmation'[];
}

export interface OpenDialogOptions extends FileDialogOptions {
  properties?: (
    | 'openFile'
    | 'openDirectory'
    | 'multiSelections'
    | 'showHiddenFiles'
    | 'createDirectory'
    /** On macOS: an alias is given as itself, not as what it stands for. */
    | 'noResolveAliases'
  )[];
}

export interface MessageBoxOptions {
  title?: string;
  message: string;
  detail?: string;
  type?: 'none' | 'info' | 'error' | 'question' | 'warning';
  buttons?: string[];
}

/** The system's own dialogs, over a window. */
export interface Dialogs {
  showOpenDialog(
    window: BaseWindow,
    options: OpenDialogOptions,
  ): Promise<{ canceled: boolean; filePaths: string[] }>;
  showSaveDialog(
    window: BaseWindow,
    options: SaveDialogOptions,
  ): Promise<{ canceled: boolean; filePath: string }>;
  /** The response is the index of the chosen button. */
  showMessageBox(window: BaseWindow, options: MessageBoxOptions): Promise<{ response: number }>;
  showErrorBox(title: string, content: string): void;
}
