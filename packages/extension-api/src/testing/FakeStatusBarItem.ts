/*
 * Holds a status bar entry's properties for tests to read, and leaves removal from the bar's list
 * to the `onDispose` callback.
 */
import type { StatusBarAlignment, StatusBarItem } from '@velkor-desktop/api';

export class FakeStatusBarItem implements StatusBarItem {
  text: string | undefined;
  tooltip: string | undefined;
  iconClass: StatusBarItem['iconClass'];
  enabled = true;
  highlight = false;
  command: string | undefined;
  commandArgs: unknown;
  isVisible = false;

  constructor(
    readonly alignment: StatusBarAlignment,
    readonly priority: number,
    private readonly onDispose: () => void,
  ) {}

  show(): void {
    this.isVisible = true;
  }

  hide(): void {
    this.isVisible = false;
  }

  dispose(): void {
    // Hiding first means that a test still holding the item sees `isVisible` as false after
    // disposal.
    this.hide();
    this.onDispose();
  }
}
