import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { quoteAsCode } from '@velkor-desktop/core-api/quoteAsCode';
import type { NotificationRegistry } from './NotificationRegistry.ts';

export interface Outcome {
  /** Missing after a success. */
  failure?: unknown;
}

/** Many a file is readable again as soon as another program has written it. */
const PATIENCE = 2000;

/** Keeps one notification for as long as each attempt fails. */
export function notifyOfFailures(
  notifications: NotificationRegistry,
  onDidTry: Event<Outcome>,
  describe: () => { title: string; body: string },
): void {
  let notification: Disposable | undefined;
  let timer: NodeJS.Timeout | undefined;
  onDidTry(({ failure }) => {
    if (failure === undefined) {
      clearTimeout(timer);
      timer = undefined;
      notification?.dispose();
      notification = undefined;
      return;
    }
    timer ??= setTimeout(() => {
      const { title, body } = describe();
      // Parsers add the place in the text, in several lines.
      const [reason = ''] = messageOf(failure).split('\n');
      notification = notifications.addNotification({
        extensionId: 'core',
        title,
        body: `${body}: ${quoteAsCode(reason)}`,
        type: 'warn',
        highlight: true,
        silent: true,
      });
    }, PATIENCE).unref();
  });
}
