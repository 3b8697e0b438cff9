import { join } from 'node:path';
import type { IgnoreRules } from './IgnoreRules.ts';
import { readFolder } from './readFolder.ts';

/** Whether a link is, or lies on the way to, what the rules except: what that leads to may be ignored. */
export async function hasLinks(folder: string, rules: IgnoreRules): Promise<boolean> {
  for (const entry of await readFolder(folder, true)) {
    const name = entry.name.toString();
    const inner = rules.enter(name);
    if (!inner.hasExceptions) continue;
    if (entry.isSymbolicLink()) return true;
    const leadsOn = entry.isDirectory() && inner.isIgnored;
    if (leadsOn && (await hasLinks(join(folder, name), inner))) return true;
  }
  return false;
}
