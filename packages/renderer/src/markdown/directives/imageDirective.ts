/*
 * Writes a lazily loaded image for a directive that has a source, and nothing for one without.
 */
import { markup, unescapeHtml } from '../markup.ts';
import type { DirectiveHandler } from './DirectiveHandler.ts';

const LOOK = 'block h-auto max-w-full rounded-lg shadow-md';

/** `:image[What it shows]{src=…}` */
export const imageDirective: DirectiveHandler = ({ label = '', attributes = {} }) => {
  const { src, title, width, height, class: className = '' } = attributes;
  if (!src) return undefined;
  // The label is compiled HTML: left as it is, markup would escape it a second time.
  const image = { src, alt: unescapeHtml(label), title, width, height, loading: 'lazy' };
  return markup('img', { ...image, class: `${LOOK} ${className}` });
};
