/*
 * Keeps the list of notifications and passes each new one on as a task and as a desktop
 * notification. Every change of the list runs through one method that stores it and tells the
 * page, which then has to fetch the list. The Disposable of an added notification undoes all
 * three.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { NotificationCard, NotificationCardOptions } from '@velkor-desktop/core-api/notification';
import type { DesktopNotificationOptions } from '@velkor-desktop/shell/DesktopNotification';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { ShellType } from '../host/ShellType.ts';
import { TaskManager } from '../tasks/TaskManager.ts';
import { toPlainText } from './toPlainText.ts';

/** Lists what extensions and the application want the user to know, and tells it on the desktop as well. */
@injectable()
export class NotificationRegistry {
  /** The newest first. */
  #notifications: NotificationCard[] = [];
  /**
   * Ids are not reused, so disposing an old notification can't remove the newer one that took its
   * place in the list.
   */
  #lastId = 0;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(TaskManager) private readonly taskManager: TaskManager,
    @inject(ShellType) private readonly shell: Pick<Shell, 'createNotification'>,
  ) {}

  /** Takes the place of an earlier notification of the same extension and title. */
  addNotification(options: NotificationCardOptions): Disposable {
    const notification = { ...options, id: ++this.#lastId };
    const { id, extensionId, title, body, markdownActions, type, silent } = notification;
    // The earlier one is filtered out and the new one put in front in a single step, so the page
    // is told once.
    this.#replaceAll([notification, ...this.#without(other => isOf(other, extensionId, title))]);

    // A missing or empty body is passed on as it is. The list above keeps the markdown.
    const text = body && toPlainText(body);
    const task = this.taskManager.createNotificationTask({ title, body: text, markdownActions, type });
    const shown = this.showNotification({ title, body: text, silent });
    return Disposable.create(() => {
      task.dispose();
      shown.dispose();
      this.removeNotificationById(id);
    });
  }

  /** On the desktop only. */
  showNotification(options: DesktopNotificationOptions): Disposable {
    // Creating does not display it yet, hence the call of show.
    const notification = this.shell.createNotification(options);
    notification.show();
    return Disposable.create(() => notification.close());
  }

  removeNotificationById(id: number): void {
    this.#replaceAll(this.#without(notification => notification.id === id));
  }

  removeNotificationsByExtensionAndTitle(extensionId: string, title: string): void {
    this.#replaceAll(this.#without(notification => isOf(notification, extensionId, title)));
  }

  removeAll(): void {
    this.#replaceAll([]);
  }

  getNotifications(): NotificationCard[] {
    // This is the list itself, not a copy, so callers must not alter it.
    return this.#notifications;
  }

  /** Disposing takes the extension's notifications away. */
  registerExtension(extensionId: string): Disposable {
    // Nothing is recorded now: the notifications are looked up by extension id on disposal.
    return Disposable.create(() => this.unregisterExtension(extensionId));
  }

  unregisterExtension(extensionId: string): void {
    this.#replaceAll(this.#without(notification => notification.extensionId === extensionId));
  }

  #without(isUnwanted: (notification: NotificationCard) => boolean): NotificationCard[] {
    return this.#notifications.filter(notification => !isUnwanted(notification));
  }

  #replaceAll(notifications: NotificationCard[]): void {
    // A new array takes the place of the old one, so a list handed out earlier does not change.
    this.#notifications = notifications;
    // Sent even if the filter removed nothing.
    this.apiSender.send('notifications-updated');
  }
}

function isOf(notification: NotificationCard, extensionId: string, title: string): boolean {
  return notification.extensionId === extensionId && notification.title === title;
}
