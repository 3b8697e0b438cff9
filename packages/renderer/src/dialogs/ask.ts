import type { MessageBoxAnswer, MessageBoxOptions } from '@velkor-desktop/core-api/message-box';
import { holdInput } from '@velkor-desktop/ui';

/** Asks in a message box. Who clicks the button twice, before it is there, is asked once. */
export function ask(question: MessageBoxOptions): Promise<MessageBoxAnswer> {
  const answer = window.showMessageBox(question);
  const button = document.querySelector(':focus');
  if (button) holdInput(button, { until: answer });
  return answer;
}
