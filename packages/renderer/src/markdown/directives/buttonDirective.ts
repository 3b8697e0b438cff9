/*
 * Turns a button directive into one of three elements: a link that looks like a button when no
 * command is given, a button with a spinner and its label when there is one, and an icon button
 * when arguments come with the command. Giving nothing back leaves the directive in the text as it
 * was typed.
 */
import { markup, unescapeHtml } from '../markup.ts';
import { PRIMARY_LOOK } from '../primaryLook.ts';
import { spinnerMarkup } from '../spinnerMarkup.ts';
import type { DirectiveHandler } from './DirectiveHandler.ts';
import { parseJson } from './parseJson.ts';

const LOOK = `inline-flex items-center gap-2 rounded-md px-4 py-[5px] cursor-pointer ${PRIMARY_LOOK}`;

const markdownSpinnerHtml = spinnerMarkup('16px');

/** `:button[Set up]{command=…}`: runs a command, or without one leads to the address in `href`. */
export const buttonDirective: DirectiveHandler = ({ label, attributes = {} }) => {
  const { command, args, href, title, size = 'fa-3x' } = attributes;
  if (!label) return undefined;
  if (!command) return markup('a', { href, title, class: LOOK }, label);

  const button = { type: 'button', 'data-command': command, title };
  if (!args) return markup('button', { ...button, class: LOOK }, `${markdownSpinnerHtml} ${label}`);

  const value = parseJson(args);
  if (value === undefined) return undefined;
  // With arguments, the label names icon classes. It is compiled HTML, and markup escapes
  // attributes itself, so it is unescaped first.
  const icon = unescapeHtml(label);
  const look = `fas ${icon} ${size} cursor-pointer hover:text-(--kx-button-icon-primary-hover-text)`;
  return markup('button', { ...button, 'data-args': String(value), 'aria-label': icon, class: look }, '');
};
