import type { IconSource } from './icon-source.ts';
import type { QuestionRequest } from './question.ts';

export interface CustomPickSection {
  title: string;
  content?: string;
  markDownContent?: string;
}

/** One card of a custom pick. */
export interface CustomPickItem {
  title: string;
  description?: string;
  markDownContent?: string;
  sections?: CustomPickSection[];
  selected?: boolean;
}

/** A custom pick that the page is to show. */
export interface CustomPickRequest extends QuestionRequest {
  title?: string;
  description?: string;
  icon?: IconSource;
  items: CustomPickItem[];
  canSelectMany: boolean;
  /** The cards' sections start closed. */
  hideItemSections: boolean;
  minHeight?: string;
}
