import type { NotificationCard, NotificationCardOptions } from '../notification.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const notifications = area('notificationRegistry', {
  /** The newest first. */
  listNotifications: request<[], NotificationCard[]>(),
  addNotification: request<[notification: NotificationCardOptions], void>(),
  removeNotification: request<[id: number], void>(),
  clearNotificationsQueue: request<[], void>(),
});
