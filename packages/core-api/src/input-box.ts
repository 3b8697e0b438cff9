import type { InputBoxValidationSeverity } from './index.ts';
import type { QuestionRequest } from './question.ts';

/** An input box that the page is to show. */
export interface InputBoxRequest extends QuestionRequest {
  value?: string;
  placeHolder?: string;
  title?: string;
  /** Where the selected part of the value starts and ends. */
  valueSelection?: [start: number, end: number];
  prompt?: string;
  markdownDescription?: string;
  multiline?: boolean;
  password?: boolean;
  /** Each edit is to be validated before the text can be confirmed. */
  validate: boolean;
  ignoreFocusOut?: boolean;
}

export interface InputBoxValidationMessage {
  message: string;
  severity: InputBoxValidationSeverity;
}

/** Nothing when the text is valid. */
export type InputBoxValidation = string | InputBoxValidationMessage | null | undefined;
