import { writable } from 'svelte/store';

/** By container id, the time up to which its log is not to be shown any more. */
export const containerLogsClearTimestamps = writable<ReadonlyMap<string, string>>(new Map());
