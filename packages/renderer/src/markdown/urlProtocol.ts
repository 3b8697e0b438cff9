import { readable } from 'svelte/store';

/** The protocol of addresses that lead to the application's pages; empty until it is known. */
export const urlProtocol = readable('', set => {
  window
    .getUrlProtocol()
    .then(set, (error: unknown) => console.error("Unable to learn the application's URL protocol", error));
});
