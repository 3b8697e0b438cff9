import type { CustomPickRequest } from '@velkor-desktop/core-api/custom-pick';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { OpenDialogOptions, SaveDialogOptions } from '@velkor-desktop/core-api/file-dialog';
import type { InputBoxRequest, InputBoxValidation } from '@velkor-desktop/core-api/input-box';
import type { MessageBoxButton } from '@velkor-desktop/core-api/message-box';
import type { NotificationCardOptions } from '@velkor-desktop/core-api/notification';
import type { QuestionRequest } from '@velkor-desktop/core-api/question';
import type { QuickPickItem, QuickPickRequest } from '@velkor-desktop/core-api/quick-pick';
import type { Uri } from '@velkor-desktop/core-api/uri';
import type { ProgressLocation, StatusBarAlignment } from './constants.ts';
import type { DisposableLike } from './events.d.ts';
import type { WebviewOptions, WebviewPanel, WebviewPanelInfo } from './webview.d.ts';

export type { CustomPickItem, CustomPickSection } from '@velkor-desktop/core-api/custom-pick';
export type { OpenDialogOptions, SaveDialogOptions } from '@velkor-desktop/core-api/file-dialog';
export type { InputBoxValidation, InputBoxValidationMessage } from '@velkor-desktop/core-api/input-box';
export type { DropdownButton, IconButton, MessageBoxButton } from '@velkor-desktop/core-api/message-box';
export type { QuickPickItem } from '@velkor-desktop/core-api/quick-pick';

export interface InputBoxOptions extends Omit<InputBoxRequest, keyof QuestionRequest | 'validate'> {
  /** Tells what is wrong with the text, after every edit. */
  validateInput?(value: string): InputBoxValidation | PromiseLike<InputBoxValidation>;
}

export interface QuickPickOptions<Item>
  extends Omit<QuickPickRequest, keyof QuestionRequest | 'items' | 'onSelectCallback'> {
  /** Hears which item is highlighted. */
  onDidSelectItem?(item: Item | undefined): unknown;
}

export interface ProgressOptions {
  location: ProgressLocation;
  title?: string;
  cancellable?: boolean;
  /** The extension's own page that tells more of the work, registered through `navigation.register`. */
  details?: { routeId: string; routeArgs?: unknown[] };
}

export interface Progress {
  /** The message takes the place of the title, and the increment, a percentage, that of the last one. */
  report(progress: { message?: string; increment?: number }): void;
}

/** The type is `info` and the title the extension's name when not given. */
export type NotificationOptions = Omit<NotificationCardOptions, 'extensionId' | 'title' | 'type'> &
  Partial<Pick<NotificationCardOptions, 'title' | 'type'>>;

/** An entry of the status bar. It is on the bar from `show` to `hide`, and changes there at once. */
export interface StatusBarItem {
  readonly alignment: StatusBarAlignment;
  /** Each side of the bar is in ascending order. */
  readonly priority: number;
  text: string | undefined;
  tooltip: string | undefined;
  /** CSS classes, such as those of an icon font. */
  iconClass: string | { active?: string; inactive?: string } | undefined;
  enabled: boolean;
  highlight: boolean;
  /** Runs on a click, with `commandArgs` as its one argument. */
  command: string | undefined;
  commandArgs: unknown;
  show(): void;
  hide(): void;
  dispose(): void;
}

/** A choice of cards. Its fields count from the next `show`. */
export interface CustomPick extends Omit<CustomPickRequest, keyof QuestionRequest> {
  /** With the indexes of the chosen items. */
  readonly onDidConfirmSelection: Event<number[]>;
  readonly onDidHide: Event<void>;
  show(): void;
  /** The pick can't be shown again. */
  hide(): void;
  dispose(): void;
}

/** Resolves with the label of the chosen button, or with nothing when the user closed the box. */
type ShowMessage = (message: string, ...buttons: MessageBoxButton[]) => Promise<string | undefined>;

/** What the application shows to the user, and asks. */
export interface WindowNamespace {
  showInformationMessage: ShowMessage;
  showWarningMessage: ShowMessage;
  showErrorMessage: ShowMessage;
  /** For what can't be undone. */
  showDangerMessage: ShowMessage;

  /** Resolves with nothing when the user dismissed the box. Rejects when the token was cancelled. */
  showInputBox(options?: InputBoxOptions, token?: CancellationToken): Promise<string | undefined>;
  /**
   * Resolves with the chosen items themselves, or with nothing when the user dismissed the pick. Rejects when there was none to
   * choose, or the token was cancelled.
   */
  showQuickPick<Item extends string | QuickPickItem>(
    items: readonly Item[] | PromiseLike<readonly Item[]>,
    options: QuickPickOptions<Item> & { canPickMany: true },
    token?: CancellationToken,
  ): Promise<Item[] | undefined>;
  showQuickPick<Item extends string | QuickPickItem>(
    items: readonly Item[] | PromiseLike<readonly Item[]>,
    options?: QuickPickOptions<Item>,
    token?: CancellationToken,
  ): Promise<Item | undefined>;
  createCustomPick(): CustomPick;
  showOpenDialog(options?: OpenDialogOptions): Promise<Uri[] | undefined>;
  showSaveDialog(options?: SaveDialogOptions): Promise<Uri | undefined>;

  /** Shows how far the work is, and resolves with its result. */
  withProgress<Result>(
    options: ProgressOptions,
    task: (progress: Progress, token: CancellationToken) => Result | PromiseLike<Result>,
  ): Promise<Result>;
  /** Takes the place of the extension's earlier notification of the same title. */
  showNotification(options: NotificationOptions): DisposableLike;

  createStatusBarItem(alignment?: StatusBarAlignment, priority?: number): StatusBarItem;
  createStatusBarItem(priority: number): StatusBarItem;

  createWebviewPanel(viewType: string, title: string, options?: WebviewOptions): WebviewPanel;
  /** Of all extensions. */
  listWebviews(): Promise<WebviewPanelInfo[]>;
}
