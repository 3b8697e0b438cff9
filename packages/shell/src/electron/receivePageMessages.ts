import { MESSAGE_CHANNEL, REQUEST_CHANNEL } from '../bridge/electronChannels.ts';
import type { PageMessages } from '../PageMessages.ts';
import { PageMessageTable } from '../PageMessageTable.ts';

/**
 * What pages send, with replies that go back as messages among the others. Electron has replies of its own, but they take
 * another way, and arrive before what was sent earlier.
 */
export function receivePageMessages(electron: Pick<PageMessages, 'on'>): PageMessageTable {
  const messages = new PageMessageTable();
  electron.on(MESSAGE_CHANNEL, ({ sender }, channel, ...values) => {
    messages.send(sender, String(channel), ...values);
  });
  electron.on(REQUEST_CHANNEL, async ({ sender }, replyChannel, channel, ...values) => {
    const reply = (kind: 'result' | 'error', value: unknown): void => {
      if (!sender.isDestroyed()) sender.send(String(replyChannel), kind, value);
    };
    try {
      reply('result', await messages.invoke(sender, String(channel), ...values));
    } catch (error: unknown) {
      reply('error', error);
    }
  });
  return messages;
}
