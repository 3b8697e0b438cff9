/*
 * Answers the page's requests about notifications from the NotificationRegistry, under the names
 * that the page uses.
 */
import { notifications } from '@velkor-desktop/core-api/bridge/notifications';
import type { NotificationCardOptions } from '@velkor-desktop/core-api/notification';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { NotificationRegistry } from './NotificationRegistry.ts';

export function handleNotificationRequests(
  requests: PageRequests,
  notificationRegistry: NotificationRegistry,
): void {
  requests.answer(notifications, notificationRegistry, {
    listNotifications: () => notificationRegistry.getNotifications(),
    // The braces drop the Disposable, so it does not become the answer. The page removes a
    // notification by its id instead.
    addNotification: (notification: NotificationCardOptions) => {
      notificationRegistry.addNotification(notification);
    },
    removeNotification: (id: number) => notificationRegistry.removeNotificationById(id),
    clearNotificationsQueue: () => notificationRegistry.removeAll(),
  });
}
