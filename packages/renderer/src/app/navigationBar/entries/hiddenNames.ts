import { writable } from 'svelte/store';

/** The names of the navigation entries that the user does not want to see. */
export const hiddenNames = writable<string[]>([]);
