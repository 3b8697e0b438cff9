import { writable } from 'svelte/store';
import type { ImageInfoUI } from './ImageInfoUI.ts';

/** What the page that saves images is opened for. */
export const saveImagesInfo = writable<ImageInfoUI[]>([]);
