import { markup } from '../markup.ts';
import type { DirectiveHandler } from './DirectiveHandler.ts';

/** `:link[Another version?]{command=…}`: runs a command, or without one leads to the address in `href`. */
export const linkDirective: DirectiveHandler = ({ label, attributes = {} }) => {
  const { command, href, title } = attributes;
  if (!label) return undefined;
  return markup('a', command ? { 'data-command': command, title } : { href, title }, label);
};
