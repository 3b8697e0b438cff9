/*
 * Holds the look of one entry and passes it to the registry while the entry is visible. All
 * setters go through #change, which stores the value and pushes the whole look only between show
 * and hide. Values set while hidden therefore wait in the item until the next show.
 */
import { randomUUID } from 'node:crypto';
import { StatusBarAlignLeft, type StatusBarAlignment } from '@velkor-desktop/api/constants';
import type { StatusBarEntryOptions, StatusBarIconClasses, StatusBarRegistry } from './StatusBarRegistry.ts';

/**
 * Side and priority are left out because they are fixed when the item is created.
 */
interface Appearance extends Omit<StatusBarEntryOptions, 'alignLeft' | 'priority'> {
  enabled: boolean;
  highlight: boolean;
}

/** An extension's entry of the status bar. It is on the bar from `show` to `hide`, and changes there at once. */
export class StatusBarItem {
  /**
   * The random part keeps items apart in the registry, where an equal id would replace another
   * item's entry.
   */
  readonly id = `status-bar-item:${randomUUID()}`;
  #appearance: Appearance = { enabled: true, highlight: false };
  #isVisible = false;

  constructor(
    private readonly registry: StatusBarRegistry,
    readonly alignment: StatusBarAlignment = StatusBarAlignLeft,
    readonly priority = 0,
  ) {}

  get text(): string | undefined {
    return this.#appearance.text;
  }

  set text(text: string | undefined) {
    this.#change({ text });
  }

  get tooltip(): string | undefined {
    return this.#appearance.tooltip;
  }

  set tooltip(tooltip: string | undefined) {
    this.#change({ tooltip });
  }

  get iconClass(): string | StatusBarIconClasses | undefined {
    return this.#appearance.iconClass;
  }

  set iconClass(iconClass: string | StatusBarIconClasses | undefined) {
    this.#change({ iconClass });
  }

  get enabled(): boolean {
    return this.#appearance.enabled;
  }

  set enabled(enabled: boolean) {
    this.#change({ enabled });
  }

  get highlight(): boolean {
    return this.#appearance.highlight;
  }

  set highlight(highlight: boolean) {
    this.#change({ highlight });
  }

  get command(): string | undefined {
    return this.#appearance.command;
  }

  set command(command: string | undefined) {
    this.#change({ command });
  }

  get commandArgs(): unknown {
    return this.#appearance.commandArgs;
  }

  set commandArgs(commandArgs: unknown) {
    this.#change({ commandArgs });
  }

  show(): void {
    this.#isVisible = true;
    this.#push();
  }

  /**
   * Also fine before any show: the registry ignores an id that it doesn't hold. A later show adds
   * the entry anew, behind the others.
   */
  hide(): void {
    this.#isVisible = false;
    this.registry.removeEntry(this.id);
  }

  dispose(): void {
    this.hide();
  }

  #change(change: Partial<Appearance>): void {
    // An undefined value is copied too, so setting the text to undefined clears it.
    Object.assign(this.#appearance, change);
    if (this.#isVisible) this.#push();
  }

  /**
   * Sends everything, not just the change, because setEntry replaces all that the entry shows.
   */
  #push(): void {
    this.registry.setEntry(this.id, {
      alignLeft: this.alignment === StatusBarAlignLeft,
      priority: this.priority,
      ...this.#appearance,
    });
  }
}
