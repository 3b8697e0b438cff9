/*
 * Keeps the notifications by loading the whole list again at each update event. Nothing here
 * sorts, so the order is that of window.listNotifications.
 */
import type { NotificationCard } from '@velkor-desktop/core-api/notification';
import { writable } from 'svelte/store';
import { EventFedStore } from './EventFedStore.ts';
import { startedGate } from './startedGate.ts';

/** The newest first. */
export const notificationsList = writable<NotificationCard[]>([]);

new EventFedStore(
  'notifications',
  notificationsList,
  startedGate(),
  ['notifications-updated'],
  ['extensions-already-started'],
  () => window.listNotifications(),
).setup();
