import { PAGE_CLOSING_CHANNEL } from '@velkor-desktop/core-api/api-sender';
import type { Page } from '@velkor-desktop/shell/Page';
import type { MessageEvent, PageMessages } from '@velkor-desktop/shell/PageMessages';
import { raceWithTimeout } from '../async/raceWithTimeout.ts';

const PATIENCE = 1000;

/** Lets the page hand over what it would save only a moment later, such as a setting that is still being typed. */
export async function announceClosing(messages: PageMessages, page: Page): Promise<void> {
  // A window that the user has closed has already done so.
  if (page.isDestroyed() || page.getURL() === '') return;
  const { promise: isDone, resolve } = Promise.withResolvers<void>();
  const onDone = ({ sender }: MessageEvent): void => {
    if (sender === page) resolve();
  };
  messages.on(PAGE_CLOSING_CHANNEL, onDone);
  try {
    page.send(PAGE_CLOSING_CHANNEL);
    await raceWithTimeout(isDone, PATIENCE, 'Closing the page');
  } catch (error: unknown) {
    console.error('What was typed last may be lost', error);
  } finally {
    messages.removeListener(PAGE_CLOSING_CHANNEL, onDone);
  }
}
