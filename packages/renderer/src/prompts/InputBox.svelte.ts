/*
 * Keeps the text of an input box and the verdict of whoever asked for it. Each edit clears the old
 * verdict and, if the request wants validation, starts a new check; confirm waits for the latest
 * check before it hands the text to the inherited answer. Checks may overlap, so a result counts
 * only while its text is still the current one.
 */
import { InputBoxValidationSeverity } from '@velkor-desktop/core-api';
import type { InputBoxRequest } from '@velkor-desktop/core-api/input-box';
import { Prompt } from './Prompt.ts';

const HINT = "Press 'Enter' to confirm your input or 'Escape' to cancel";

interface ValidationMessage {
  text: string;
  /** The text can't be taken. */
  isError: boolean;
}

/** Asks the user for a text. */
export class InputBox extends Prompt<InputBoxRequest, string> {
  readonly promptLine: string;
  text = $state('');
  validationMessage = $state.raw<ValidationMessage>();

  /**
   * The check begun by the latest edit. It never rejects, as #validate catches its errors, so
   * confirm can await it as it is.
   */
  #validation: Promise<void> | undefined;

  constructor(request: InputBoxRequest, close: () => void) {
    const { title, prompt, value = '' } = request;
    // An empty title or prompt is passed over too, so the dialog has a name in any case.
    super(request, title || prompt || 'Input', close);
    this.promptLine = prompt ? `${prompt} (${HINT})` : HINT;
    this.text = value;
  }

  edit(text: string): void {
    this.text = text;
    if (!this.request.validate) return;
    this.validationMessage = undefined;
    this.#validation = this.#validate(text);
  }

  handleKey(event: KeyboardEvent): void {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    void this.confirm();
  }

  async confirm(): Promise<void> {
    // Remembered before the wait. If the user types on meanwhile, this Enter was meant for another
    // text and is dropped.
    const { text } = this;
    await this.#validation;
    if (text === this.text && !this.validationMessage?.isError) await this.answer(text);
  }

  override dismiss(): void {
    if (!this.validationMessage?.isError) super.dismiss();
  }

  protected send(text?: string): Promise<void> {
    return window.sendShowInputBoxValue(this.request.id, text);
  }

  async #validate(text: string): Promise<void> {
    try {
      const validation = await window.sendShowInputBoxValidate(this.request.id, text);
      // The user may have typed on.
      if (!validation || text !== this.text) return;
      this.validationMessage =
        typeof validation === 'string'
          ? { text: validation, isError: true }
          : { text: validation.message, isError: validation.severity === InputBoxValidationSeverity.Error };
    } catch (error: unknown) {
      console.error(`Unable to validate the text of the input box "${this.name}"`, error);
    }
  }
}
