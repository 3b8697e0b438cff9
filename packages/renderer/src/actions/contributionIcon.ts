/*
 * Chooses the icon of a contributed action: a puzzle piece without one, a looked-up icon for a
 * string, otherwise the icon as given.
 */
import { faPuzzlePiece } from '@fortawesome/free-solid-svg-icons';
import type { MenuContribution } from '@velkor-desktop/core-api/menu';
import type { IconType } from '@velkor-desktop/ui';
import { resolveIconReference } from '../icons/resolveIconReference.ts';

export function contributionIcon({ icon }: MenuContribution): IconType {
  if (!icon) return faPuzzlePiece;
  return typeof icon === 'string' ? resolveIconReference(icon) : icon;
}
