import type { EngineListKind, SilentEngine } from '@velkor-desktop/core-api/engine-info';

/** A store of what engines have. */
export interface EngineList {
  readonly name: EngineListKind;
  reload(): Promise<void>;
}

/**
 * Loads a list anew, and answers with the engines that haven't said since then what they have. One that always takes long may
 * never be done while things happen on it, but lists what it had shortly before.
 */
export async function findSilentEngines(
  { name, reload }: EngineList,
  since: number,
): Promise<readonly SilentEngine[]> {
  await reload();
  const late = await window.findSilentEngines(name);
  return late.filter(({ listed = 0 }) => listed < since);
}
