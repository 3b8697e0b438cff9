import type { QuickPickItemKind } from './index.ts';
import type { QuestionRequest } from './question.ts';

export interface QuickPickItem {
  label: string;
  description?: string;
  detail?: string;
  /** Highlighted at first; checked, where several can be chosen. */
  picked?: boolean;
  /** A separator names what follows it, and can't be chosen. */
  kind?: QuickPickItemKind;
}

/** A quick pick that the page is to show. */
export interface QuickPickRequest extends QuestionRequest {
  placeHolder?: string;
  canPickMany?: boolean;
  title?: string;
  items: (string | QuickPickItem)[];
  /** The extension wants to hear which item is highlighted. */
  onSelectCallback: boolean;
  ignoreFocusOut?: boolean;
}
