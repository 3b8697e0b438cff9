import type { MessageBoxAnswer, MessageBoxOptions } from '@velkor-desktop/core-api/message-box';
import { holdInput } from '@velkor-desktop/ui';
import { rememberEngines } from '../stores/rememberEngines.ts';
import { showFailure } from './showFailure.ts';

/**
 * Asks in a message box. Who clicks the button twice, before it is there, is asked once. What has the same name on an engine
 * that has taken another's place meanwhile isn't what was asked about: then there is no answer.
 */
export async function ask(question: MessageBoxOptions): Promise<MessageBoxAnswer> {
  const findReplacedEngine = rememberEngines();
  const answer = window.showMessageBox(question);
  const button = document.querySelector(':focus');
  if (button) holdInput(button, { until: answer });
  const { response } = await answer;
  const engine = findReplacedEngine();
  if (!engine || !response || response === 'Cancel') return answer;
  void showFailure(
    'Nothing Was Changed',
    `${engine} is another engine by now. Look at what it has, and try again.`,
  );
  return {};
}
