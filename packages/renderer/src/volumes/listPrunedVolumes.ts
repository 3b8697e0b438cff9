import type { ListedEngine } from '../engines/listEngines.ts';
import { nameWithEngine } from '../engines/nameWithEngine.ts';
import { byText } from '../text/byText.ts';
import type { VolumeInfoUI } from './VolumeInfoUI.ts';

/** What the engines remove when they prune their volumes. Those that somebody has named come first. */
export function listPrunedVolumes(
  volumes: readonly VolumeInfoUI[],
  engines: readonly ListedEngine[],
): string[] {
  return volumes
    .filter(volume => {
      const engine = engines.find(({ id }) => id === volume.engineId);
      return engine && volume.status !== 'USED' && !(engine.type === 'docker' && isKeptByDocker(volume));
    })
    .sort(byText(({ name }) => name))
    .sort((a, b) => Number(isUnnamed(a)) - Number(isUnnamed(b)))
    .map(({ shortName, engineId }) => (engines.length > 1 ? nameWithEngine(shortName, engineId) : shortName));
}

/** It may stand for something outside of the engine. */
function isKeptByDocker({ driver, options = {} }: VolumeInfoUI): boolean {
  return driver !== 'local' || Object.keys(options).length > 0;
}

function isUnnamed({ name, shortName }: VolumeInfoUI): boolean {
  return name !== shortName;
}
