import type { NotificationType } from '@velkor-desktop/core-api/notification';
import { TaskItem } from './TaskItem.ts';

export interface NotificationTaskOptions {
  title?: string;
  body?: string;
  silent?: boolean;
  /** Markdown whose button directives name links or commands. */
  markdownActions?: string;
  type?: NotificationType;
  highlight?: boolean;
}

/** A notification, which the task manager lists as a task that is done. */
export class NotificationTask extends TaskItem {
  readonly body: string;
  readonly silent: boolean;
  readonly markdownActions?: string;
  readonly type: NotificationType;
  readonly highlight: boolean;

  constructor(
    id: string,
    readonly title: string,
    started: number,
    { body = '', silent = false, markdownActions, type = 'info', highlight = false }: NotificationTaskOptions,
  ) {
    super(id, title, started);
    this.status = 'success';
    this.body = body;
    this.silent = silent;
    this.markdownActions = markdownActions;
    this.type = type;
    this.highlight = highlight;
  }
}
