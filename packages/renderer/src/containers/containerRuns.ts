/** How often containers have started since the page was loaded. */
const starts = new Map<string, number>();

window.events.receive('container-started-event', id => starts.set(id, (starts.get(id) ?? 0) + 1));

/** Another text after each start of the container, also when it had ended again by the time that the engine listed it. */
export function nameContainerRun(id: string): string {
  return `${id}/${starts.get(id) ?? 0}`;
}
