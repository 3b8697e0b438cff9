import { STATUS_BAR_UPDATED_EVENT_NAME } from '@velkor-desktop/core-api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import type { statusBar } from '@velkor-desktop/core-api/bridge/statusBar';
import type { StatusBarEntry, StatusBarEntryDescriptor } from '@velkor-desktop/core-api/status-bar-entry';
import { inject, injectable } from 'inversify';
import { statusBarLinks } from './statusBarLinks.ts';

/** The classes of an entry's icon, where it has another one while the entry isn't enabled. */
export interface StatusBarIconClasses {
  active?: string;
  inactive?: string;
}

/** What an entry shows, and where: on the right with the priority 0, unless something else is said. */
export interface StatusBarEntryOptions
  extends Partial<Omit<StatusBarEntry, 'activeIconClass' | 'inactiveIconClass'>> {
  alignLeft?: boolean;
  priority?: number;
  iconClass?: string | StatusBarIconClasses;
}

/** Keeps what the status bar shows. */
@injectable()
export class StatusBarRegistry implements HandlersOf<typeof statusBar> {
  readonly #entries = new Map<string, StatusBarEntryDescriptor>();

  constructor(@inject(ApiSenderType) private readonly apiSender: ApiSender) {}

  init(): void {
    for (const [id, link] of Object.entries(statusBarLinks)) this.setEntry(id, link);
  }

  /** Puts an entry on the bar, or replaces all that the entry of this id shows. */
  setEntry(
    entryId: string,
    { alignLeft = false, priority = 0, iconClass, enabled = true, ...entry }: StatusBarEntryOptions,
  ): void {
    const icon = typeof iconClass === 'string' ? { active: iconClass } : iconClass;
    const existing = this.#entries.get(entryId);
    // An entry that moves goes behind the others of its new place; one that stays keeps its place in the map.
    if (existing?.alignLeft !== alignLeft || existing.priority !== priority) this.#entries.delete(entryId);
    this.#entries.set(entryId, {
      alignLeft,
      priority,
      entry: { ...entry, enabled, activeIconClass: icon?.active, inactiveIconClass: icon?.inactive },
    });
    this.apiSender.send(STATUS_BAR_UPDATED_EVENT_NAME);
  }

  removeEntry(entryId: string): void {
    if (this.#entries.delete(entryId)) this.apiSender.send(STATUS_BAR_UPDATED_EVENT_NAME);
  }

  getStatusBarEntries(): StatusBarEntryDescriptor[] {
    return [...this.#entries.values()];
  }
}
