/*
 * Gives the code editor its look: the box with its text, the gutters, the search panel and the
 * colours of the syntax. Both constants are made once, when the module loads, and shared by all
 * editors that openCodeEditor makes; a theme made per editor would add rules to the document each
 * time. What differs between editors therefore comes in as a CSS variable: --editor-font-size is
 * set on each editor's own element and read by the scroller. The height of 100% needs a parent
 * that has a height itself.
 */
import { HighlightStyle } from '@codemirror/language';
import { EditorView } from '@codemirror/view';
import { tags } from '@lezer/highlight';
import { monospaceFont } from '../theme/monospaceFont.ts';

/** Every colour is a variable of the page's theme, so that an open editor changes with it. */
export const editorTheme = EditorView.theme({
  '&': {
    height: '100%',
    color: 'var(--kx-terminal-foreground)',
    backgroundColor: 'var(--kx-terminal-background)',
  },
  '&.cm-focused': { outline: 'none' },
  '.cm-scroller': {
    fontFamily: monospaceFont,
    fontSize: 'var(--editor-font-size)',
    lineHeight: '1.5',
  },
  '.cm-content': { caretColor: 'var(--kx-terminal-cursor)' },
  '.cm-content ::selection': {
    color: 'var(--kx-terminal-selectionForeground)',
    backgroundColor: 'var(--kx-terminal-selectionBackground)',
  },
  '.cm-gutters': {
    border: 'none',
    color: 'var(--kx-table-body-text)',
    backgroundColor: 'var(--kx-terminal-background)',
  },
  '.cm-foldPlaceholder': {
    border: 'none',
    color: 'var(--kx-label-text)',
    backgroundColor: 'var(--kx-label-bg)',
  },
  '.cm-panels': { color: 'var(--kx-content-text)', backgroundColor: 'var(--kx-details-bg)' },
  '.cm-panels.cm-panels-top': { borderBottom: '1px solid var(--kx-content-divider)' },
  '.cm-panel.cm-search': {
    padding: '6px 32px 6px 8px',
    '& label': { fontSize: '12px' },
    '& input[type=checkbox]': { accentColor: 'var(--kx-button-primary-bg)', verticalAlign: 'middle' },
    '& [name=close]': { top: '6px', right: '8px', fontSize: '16px', cursor: 'pointer' },
  },
  '.cm-textfield': {
    padding: '3px 6px',
    border: '1px solid transparent',
    borderBottomColor: 'var(--kx-input-field-stroke)',
    fontSize: '12px',
    color: 'var(--kx-input-field-focused-text)',
    backgroundColor: 'var(--kx-input-field-bg)',
  },
  '.cm-textfield:focus': { outline: 'none', borderColor: 'var(--kx-input-field-hover-stroke)' },
  '.cm-button': {
    padding: '3px 10px',
    border: '1px solid var(--kx-button-secondary-border)',
    borderRadius: '6px',
    fontSize: '12px',
    color: 'var(--kx-button-secondary-text)',
    backgroundColor: 'var(--kx-button-secondary-bg)',
    backgroundImage: 'none',
    cursor: 'pointer',
  },
  '.cm-button:hover': { backgroundColor: 'var(--kx-button-secondary-hover-bg)' },
  '.cm-button:active': { backgroundImage: 'none' },
});

/**
 * In the JSON text {"a": 1} the name gets the first colour and the number the third. Tags without
 * an entry, such as those of punctuation, keep the foreground colour of editorTheme, and a more
 * specific tag takes the colour of its parent, as a line comment does from comment.
 */
export const syntaxColors = HighlightStyle.define([
  { tag: tags.propertyName, color: 'var(--kx-label-primary-text)' },
  { tag: tags.string, color: 'var(--kx-label-tertiary-text)' },
  { tag: [tags.number, tags.bool, tags.null, tags.keyword], color: 'var(--kx-label-secondary-text)' },
  { tag: [tags.comment, tags.meta], color: 'var(--kx-table-body-text)', fontStyle: 'italic' },
]);
