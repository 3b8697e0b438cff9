import type { StatusBarEntry } from '@velkor-desktop/core-api/status-bar-entry';
import { resolveIconReference } from '../icons/resolveIconReference.ts';

type IconClasses = Pick<StatusBarEntry, 'enabled' | 'activeIconClass' | 'inactiveIconClass'>;

/** The style classes of an entry's icon, if it has one in its present state. "~spin" at their end turns it. */
export function resolveEntryIconClass({
  enabled,
  activeIconClass,
  inactiveIconClass,
}: IconClasses): string | undefined {
  const iconClass = enabled ? activeIconClass : inactiveIconClass;
  if (!iconClass?.trim()) return undefined;
  const resolved = resolveIconReference(iconClass);
  return resolved === iconClass ? iconClass.replace(/~spin$/, ' animate-spin') : resolved;
}
