import type { QuestionRequest } from './question.ts';

export interface DropdownButton {
  type: 'dropdownButton';
  heading: string;
  buttons: string[];
}

export interface IconButton {
  type: 'iconButton';
  label: string;
  icon: string;
}

export type MessageBoxButton = string | DropdownButton | IconButton;

export interface MessageBoxOptions {
  title: string;
  /** Markdown. */
  message: string;
  detail?: string;
  buttons?: MessageBoxButton[];
  /** `info`, `warning`, `error`, `danger` or `question`; with any other, the box has no icon. */
  type?: string;
  /** An index into the buttons, as is `cancelId`. */
  defaultId?: number;
  cancelId?: number;
  footerMarkdownDescription?: string;
}

/** A message box that the page is to show. */
export interface MessageBoxRequest extends MessageBoxOptions, QuestionRequest {}

export interface MessageBoxAnswer {
  /** The chosen button's label; absent when the box was closed without a choice. */
  response?: string;
  /** Which of a dropdown button's entries was chosen. */
  dropdownIndex?: number;
}
