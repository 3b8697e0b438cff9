export type NotificationType = 'info' | 'warn' | 'error';

export interface NotificationCardOptions {
  /** Who notifies: an extension, or `core`. */
  extensionId: string;
  title: string;
  /** Markdown. The desktop and the list of tasks show it without its marks. */
  body?: string;
  type: NotificationType;
  /** Markdown whose button directives name links or commands. */
  markdownActions?: string;
  /** Shown in place of the type's own icon and colour. */
  icon?: string;
  iconColor?: string;
  /** Shown on the dashboard as well. */
  highlight?: boolean;
  /** The desktop notification makes no sound. */
  silent?: boolean;
}

/** One entry of the notification list. */
export interface NotificationCard extends NotificationCardOptions {
  id: number;
}
