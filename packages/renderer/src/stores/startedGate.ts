/**
 * Decides for one store: it does not load before the extensions, which bring the engines, have started, or before another
 * of these events.
 */
export function startedGate(...others: string[]): (event: string) => boolean {
  let isOpen = false;
  return event => {
    isOpen ||= event === 'extensions-already-started' || others.includes(event);
    return isOpen;
  };
}
