/*
 * Contract for one system notification: its owner shows and closes it, and hears of clicks.
 */
import type { Notices } from './Notices.ts';

export interface DesktopNotificationOptions {
  title: string;
  body?: string;
  silent?: boolean;
}

export interface DesktopNotification extends Notices<{ click: [] }> {
  show(): void;
  close(): void;
}
