import type { Attachment } from 'svelte/attachments';
import { holdInput } from '../utils/holdInput.ts';

const actions = new WeakMap<Element, string>();

/**
 * For a button that does something else after a while, such as first starting and then stopping: at each change it takes no
 * click and no key for a moment.
 */
export function pauseAfterChange(action: string): Attachment<HTMLElement> {
  return button => {
    const former = actions.get(button);
    actions.set(button, action);
    if (former !== undefined && former !== action) holdInput(button);
  };
}
