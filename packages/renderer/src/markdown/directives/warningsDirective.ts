/*
 * Reads the JSON of an engine's checks from the directive's source and writes one row for each
 * entry: a mark, the description and a column for documentation. An entry with a command gets a
 * button there, registered while its row is written, and its documentation moves into a collapsed
 * section below.
 */
import { expandableSection } from '../expandableRegistry.ts';
import { commandButtonMarkup } from '../markdownButtonRegistry.ts';
import { escapeHtml, markup, unescapeHtml } from '../markup.ts';
import type { DirectiveHandler } from './DirectiveHandler.ts';
import { parseJson } from './parseJson.ts';
import type { WarningsDirectiveEntry } from './WarningsDirectiveEntry.ts';

const MARKS = new Map([
  ['successful', '\u2705'],
  ['warning', '\u26a0\ufe0f'],
]);
/**
 * Shown for a state that MARKS doesn't have.
 */
const FAILED = '\u274c';

/** `:warnings[…]`: the outcome of an engine's checks, as JSON. */
export const warningsDirective: DirectiveHandler = ({ source }) => {
  // As it was typed: in the compiled label the backslashes are gone.
  const json = source.slice(source.indexOf('[') + 1, source.lastIndexOf(']'));
  // The second attempt is for JSON whose quotes were typed as character references. If neither
  // gives a list, the directive stays as typed.
  const entries = parseJson(json) ?? parseJson(unescapeHtml(json));
  return isList(entries)
    ? markup('div', { class: 'flex flex-col gap-4' }, entries.map(row).join(''))
    : undefined;
};

function row({
  state,
  description,
  docDescription = '',
  docLinks = [],
  command,
}: WarningsDirectiveEntry): string {
  const links = docLinks.map(({ url, title }) => markup('a', { href: url, title }, escapeHtml(title)));
  // Empty parts go before joining, so that without documentation the result is empty and
  // moreInformation writes no toggle.
  const documentation = [docDescription, ...links].filter(text => text !== '').join(' ');
  return markup(
    'div',
    { class: 'flex flex-row flex-wrap items-start gap-3' },
    markup('span', {}, MARKS.get(state) ?? FAILED) +
      markup('div', { class: 'min-w-0 flex-1' }, description ?? '') +
      markup(
        'div',
        { class: 'flex w-[250px] max-w-full flex-col items-start gap-1' },
        command ? commandButtonMarkup(command) + moreInformation(documentation) : documentation,
      ),
  );
}

function moreInformation(html: string): string {
  if (!html) return '';
  return expandableSection({
    expandedLabel: 'Less information',
    collapsedLabel: 'More information',
    content: { html, expanded: false },
    showToggle: true,
  });
}

function isList(value: unknown): value is WarningsDirectiveEntry[] {
  return Array.isArray(value);
}
