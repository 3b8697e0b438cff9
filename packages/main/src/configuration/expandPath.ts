import { join } from 'node:path';
import type { Host } from '../host/Host.ts';

/** Fills in a leading `~` and `$NAME` variables. Absent when a variable isn't set. */
export function expandPath(path: string, host: Host): string | undefined {
  const fromHome = /^~(?:$|[/\\])/.test(path) ? join(host.homeFolder, path.slice(2)) : path;
  let isComplete = true;
  const expanded = fromHome.replace(/\$([A-Za-z_]\w*)/g, (_variable, name: string) => {
    const value = host.env[name];
    if (!value) isComplete = false;
    return value ?? '';
  });
  return isComplete ? expanded : undefined;
}
