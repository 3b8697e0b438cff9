import type { ConnectionOperation } from './ConnectionOperation.svelte.ts';

/** The last operation of each form, by the form's task number, for as long as somebody may come back to it. */
export const connectionOperationStates = new Map<number, ConnectionOperation>();

// The main process keeps the numbers of pages before this one, whose tasks must not lead to other forms.
let lastTaskId = Date.now();

export function nextConnectionTaskId(): number {
  return ++lastTaskId;
}
