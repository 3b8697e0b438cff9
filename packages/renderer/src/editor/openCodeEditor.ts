import { defaultKeymap, history, historyKeymap } from '@codemirror/commands';
import { json } from '@codemirror/lang-json';
import { yaml } from '@codemirror/lang-yaml';
import {
  bracketMatching,
  foldGutter,
  foldKeymap,
  type LanguageSupport,
  syntaxHighlighting,
} from '@codemirror/language';
import { search, searchKeymap } from '@codemirror/search';
import { Compartment, EditorState } from '@codemirror/state';
import { EditorView, keymap, lineNumbers } from '@codemirror/view';
import { editorTheme, syntaxColors } from './editorTheme.ts';
import { findChanges } from './findChanges.ts';

export interface CodeEditorOptions {
  content: string;
  language: string;
  readOnly: boolean;
  fontSize: number;
  onChange: (content: string) => void;
}

export interface CodeEditor {
  setContent(content: string): void;
  dispose(): void;
}

const LANGUAGES = new Map<string, () => LanguageSupport>([
  ['json', json],
  ['yaml', yaml],
]);

export function openCodeEditor(parent: HTMLElement, options: CodeEditorOptions): CodeEditor {
  const steps = new Compartment();
  const view = new EditorView({
    parent,
    state: EditorState.create({
      doc: options.content,
      extensions: [
        LANGUAGES.get(options.language)?.() ?? [],
        syntaxHighlighting(syntaxColors),
        editorTheme,
        // Each theme stays in the document for ever, so no editor has one of its own.
        EditorView.editorAttributes.of({ style: `--editor-font-size: ${options.fontSize}px` }),
        lineNumbers(),
        foldGutter(),
        bracketMatching(),
        search({ top: true }),
        steps.of(history()),
        keymap.of([...defaultKeymap, ...historyKeymap, ...foldKeymap, ...searchKeymap]),
        // It would otherwise close the page, with all that the user has typed.
        keymap.of([{ key: 'Escape', run: () => !options.readOnly }]),
        EditorState.readOnly.of(options.readOnly),
        EditorView.contentAttributes.of({ 'aria-label': 'Code' }),
        EditorView.updateListener.of(update => {
          if (update.docChanged) options.onChange(update.state.doc.toString());
        }),
      ],
    }),
  });
  return {
    setContent(content) {
      // What stays the same keeps its selection, and its place on the screen.
      const changes = findChanges(view.state.doc.toString(), content);
      if (!changes.length) return;
      // In another text, undoing the user's steps would write what nobody has typed.
      view.dispatch({ changes, effects: steps.reconfigure([]) });
      view.dispatch({ effects: steps.reconfigure(history()) });
    },
    dispose: () => view.destroy(),
  };
}
