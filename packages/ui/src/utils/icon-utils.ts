/*
 * Tells font icons, themed images and font icon sizes by their shape, and turns a size into a CSS
 * length. `fontIconLength` checks nothing itself, so a size has to pass `isFontIconSize` first.
 */
import type { IconDefinition, ThemedIconImage } from '../icons/IconType.ts';

const NAMED_SIZES: Record<string, string> = { xs: '0.75em', sm: '0.875em', lg: '1.25em' };
const FONT_ICON_SIZE = /^(?:[0-9]+(?:\.[0-9]+)?x|xs|sm|lg)$/;
/**
 * Each alternative has one anchor: `fas fa-cube` matches by its start, `my-icon` by its end.
 */
const ICON_FONT_CLASS = /^fa[srb]? fa-|-icon$/;

export function isFontIconDefinition(value: unknown): value is IconDefinition {
  return isRecord(value) && typeof value.prefix === 'string' && value.prefix.startsWith('fa');
}

export function isFontIconSize(value: unknown): value is string {
  return typeof value === 'string' && FONT_ICON_SIZE.test(value);
}

/** "2x" is twice the text around the icon. */
export function fontIconLength(size: string): string {
  // `1.875x` becomes `1.875em`, while `lg` is looked up as `1.25em`.
  return NAMED_SIZES[size] ?? size.replace('x', 'em');
}

export function isIconFontClass(text: string): boolean {
  return ICON_FONT_CLASS.test(text);
}

export function isThemedIconImage(value: unknown): value is ThemedIconImage {
  return isRecord(value) && typeof value.light === 'string' && typeof value.dark === 'string';
}

function isRecord(value: unknown): value is Record<string, unknown> {
  // `typeof null` is 'object', too, hence the second test.
  return typeof value === 'object' && value !== null;
}
