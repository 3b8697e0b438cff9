/*
 * Holds the notification cards in a store that is filled from `window.listNotifications` and
 * follows the `notifications-updated` event.
 */
import type { NotificationCard } from '@velkor-desktop/core-api/notification';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';

/** The newest first. */
export const notificationsList = writable<NotificationCard[]>([]);

new EventFedStore({
  name: 'notifications',
  store: notificationsList,
  events: ['notifications-updated'],
  load: () => window.listNotifications(),
}).setupWithPause();
