import { expect, test } from 'vitest';
import { resolveEntryIconClass } from './resolveEntryIconClass.ts';

test.each([
  [true, 'fa fa-bell', undefined, 'fa fa-bell'],
  [true, ' ', 'fa fa-bell', undefined],
  [false, 'fa fa-bell', undefined, undefined],
  [false, 'fa fa-bell', 'fa fa-bell-slash', 'fa fa-bell-slash'],
  // biome-ignore-start lint/suspicious/noTemplateCurlyInString: so extensions write it
  [true, '${kube-icon}', undefined, 'velkor-desktop-icon-kube-icon'],
  [true, 'large ${kube', undefined, 'large ${kube'],
  // biome-ignore-end lint/suspicious/noTemplateCurlyInString: as above
  [true, 'fa fa-sync~spin', undefined, 'fa fa-sync animate-spin'],
])('enabled: %s, with "%s" and "%s" it is "%s"', (enabled, activeIconClass, inactiveIconClass, expected) => {
  expect(resolveEntryIconClass({ enabled, activeIconClass, inactiveIconClass })).toBe(expected);
});
