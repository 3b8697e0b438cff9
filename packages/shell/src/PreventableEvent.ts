import type { Cancellable } from './Notices.ts';

/** An event that its listeners may keep from happening. */
export class PreventableEvent implements Cancellable {
  defaultPrevented = false;

  preventDefault(): void {
    this.defaultPrevented = true;
  }
}
