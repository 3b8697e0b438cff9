/** Dispatches an event named after each setting that changes; its detail tells the new value. */
export const configurationChangeRelay = new EventTarget();

window.events.receive('onDidChangeConfiguration', change => {
  configurationChangeRelay.dispatchEvent(new CustomEvent(change.key, { detail: change }));
});
