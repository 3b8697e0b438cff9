import type { BuildCallbacks } from './buildEvents.ts';

/** Writes a build's output, and lets the list of images know when there may be a new one. */
export function buildEventCallbacks(write: (text: string) => void, imageName: string): BuildCallbacks {
  return {
    stream: write,
    error: text => write(`Error: ${text}\r\n`),
    end: () => {
      window.dispatchEvent(new CustomEvent('image-build', { detail: { name: imageName } }));
    },
  };
}
