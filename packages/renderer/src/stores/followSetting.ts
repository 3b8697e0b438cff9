import { configurationChangeRelay } from './configurationChangeRelay.ts';

/**
 * Tells each new value of a setting, until the returned function is called. There is none when the default holds again.
 */
export function followSetting(key: string, onChange: (value: unknown) => void): () => void {
  const follow = (event: Event): void => {
    if (event instanceof CustomEvent) onChange(event.detail.value);
  };
  configurationChangeRelay.addEventListener(key, follow);
  return () => configurationChangeRelay.removeEventListener(key, follow);
}
