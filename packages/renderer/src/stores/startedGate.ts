/** Decides for one store: it does not load before the extensions, which bring the engines, have started. */
export function startedGate(): (event: string) => boolean {
  let isOpen = false;
  return event => {
    isOpen ||= event === 'extensions-already-started';
    return isOpen;
  };
}
