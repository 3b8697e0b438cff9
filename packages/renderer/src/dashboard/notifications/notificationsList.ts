import type { NotificationCard } from '@velkor-desktop/core-api/notification';
import { writable } from 'svelte/store';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { startedGate } from '../../stores/startedGate.ts';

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
