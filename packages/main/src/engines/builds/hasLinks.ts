import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { IgnoreRules } from './IgnoreRules.ts';

/** Whether a link is, or lies on the way to, what the rules except: what that leads to may be ignored. */
export async function hasLinks(folder: string, rules: IgnoreRules): Promise<boolean> {
  for (const entry of await readdir(folder, { withFileTypes: true })) {
    const inner = rules.enter(entry.name);
    if (!inner.hasExceptions) continue;
    if (entry.isSymbolicLink()) return true;
    const leadsOn = entry.isDirectory() && inner.isIgnored;
    if (leadsOn && (await hasLinks(join(folder, entry.name), inner))) return true;
  }
  return false;
}
