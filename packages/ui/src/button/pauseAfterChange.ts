import type { Attachment } from 'svelte/attachments';
import { type HoldOptions, holdInput } from '../utils/holdInput.ts';

const actions = new WeakMap<Element, string>();

/**
 * For a button that does something else after a while, such as first starting and then stopping: at each change it takes no
 * click and no key for a moment. The same for a list of cards, by their names: when one comes or goes, the others move.
 */
export function pauseAfterChange(action: string, options?: HoldOptions): Attachment<HTMLElement> {
  return button => {
    const former = actions.get(button);
    actions.set(button, action);
    if (former !== undefined && former !== action) holdInput(button, options);
  };
}
