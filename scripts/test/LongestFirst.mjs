import { readFileSync } from 'node:fs';
import { BaseSequencer } from 'vitest/node';

/** What takes long to start, the longest first. */
const SLOW_PARTS = ['RunningApplication', 'startDockerEngine', 'BrowserShell', 'BrowserApplication'];

/** Starts the files that take longest first, also in the first run, which knows no times: the others fit in beside them. */
export class LongestFirst extends BaseSequencer {
  async sort(files) {
    const sorted = await super.sort(files);
    const rank = new Map(sorted.map(file => [file, rankOf(file)]));
    return sorted.sort((first, second) => rank.get(first) - rank.get(second));
  }
}

function rankOf({ moduleId, project }) {
  const text = readFileSync(moduleId, 'utf-8');
  const place = SLOW_PARTS.findIndex(part => text.includes(part));
  return project.config.sequence.groupOrder * 100 + (place === -1 ? SLOW_PARTS.length : place);
}
