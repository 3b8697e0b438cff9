import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type {
  DropdownButton,
  MessageBoxAnswer,
  MessageBoxButton,
  MessageBoxOptions,
} from '@velkor-desktop/core-api/message-box';
import { inject, injectable } from 'inversify';
import { type Question, QuestionQueue } from './QuestionQueue.ts';

interface PendingBox extends Question {
  buttons: MessageBoxButton[];
  resolve(answer: MessageBoxAnswer): void;
}

/** Lets the page ask the user to choose a button. */
@injectable()
export class MessageBox {
  readonly #boxes: QuestionQueue<PendingBox>;
  /** What the user is told without a choice, and hasn't answered yet. */
  readonly #notices = new Map<string, Promise<MessageBoxAnswer>>();
  #lastId = 0;

  constructor(@inject(ApiSenderType) private readonly apiSender: ApiSender) {
    this.#boxes = new QuestionQueue(apiSender);
  }

  /**
   * Resolves once the user has answered; without a response when the box was closed.
   * @param isUrgent the user may have asked for it in another box, over which it is shown
   */
  showMessageBox(options: MessageBoxOptions, isUrgent?: boolean): Promise<MessageBoxAnswer> {
    const { buttons = [] } = options;
    if (buttons.length > 1 || buttons.some(this.isDropdownType)) return this.#ask(options, isUrgent);
    // Whoever fails again and again, and says so each time, would leave the user no way out.
    const notice = JSON.stringify(options);
    const answer =
      this.#notices.get(notice) ??
      this.#ask(options, isUrgent).finally(() => {
        this.#notices.delete(notice);
      });
    this.#notices.set(notice, answer);
    return answer;
  }

  #ask(options: MessageBoxOptions, isUrgent?: boolean): Promise<MessageBoxAnswer> {
    const id = ++this.#lastId;
    return new Promise(resolve => {
      const box = {
        buttons: options.buttons ?? [],
        resolve,
        show: (hasWaited?: boolean) =>
          this.apiSender.send('showMessageBox:open', { ...options, id, hasWaited }),
        dismiss: () => this.onDidSelectButton(id),
      };
      this.#boxes.ask(id, box, isUrgent);
    });
  }

  /** The page's answer to a box. */
  onDidSelectButton(id: number, buttonIndex?: number, dropdownIndex?: number): void {
    const box = this.#boxes.take(id);
    if (!box) return;
    const button = buttonIndex === undefined ? undefined : box.buttons[buttonIndex];
    box.resolve({ response: button && this.getButtonLabel(button), dropdownIndex });
  }

  /** Resolves with the label of what was chosen: a button, or an entry of a dropdown button. */
  async showDialog(
    type: string,
    title: string,
    message: string,
    buttons: MessageBoxButton[],
  ): Promise<string | undefined> {
    const { response, dropdownIndex = -1 } = await this.showMessageBox({ title, message, type, buttons });
    if (response === undefined || dropdownIndex < 0) return response;
    const dropdown = buttons.filter(this.isDropdownType).find(({ heading }) => heading === response);
    return dropdown ? dropdown.buttons[dropdownIndex] : response;
  }

  isDropdownType(button: MessageBoxButton): button is DropdownButton {
    return typeof button === 'object' && 'heading' in button && Array.isArray(button.buttons);
  }

  getButtonLabel(button: MessageBoxButton): string {
    if (typeof button === 'string') return button;
    return this.isDropdownType(button) ? button.heading : button.label;
  }
}
