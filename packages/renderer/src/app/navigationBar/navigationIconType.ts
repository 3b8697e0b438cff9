import type { IconType } from '@velkor-desktop/ui';
import type { NavigationIcon } from './NavigationEntry.ts';

/** The icon as the component kit takes it. */
export function navigationIconType(icon: NavigationIcon): IconType {
  if ('faIcon' in icon) return icon.faIcon.definition;
  return 'iconComponent' in icon ? icon.iconComponent : icon.iconImage;
}
