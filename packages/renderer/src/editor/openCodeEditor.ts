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
import { EditorState } from '@codemirror/state';
import { EditorView, keymap, lineNumbers } from '@codemirror/view';
import { editorTheme, syntaxColors } from './editorTheme.ts';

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
  const view = new EditorView({
    parent,
    state: EditorState.create({
      doc: options.content,
      extensions: [
        LANGUAGES.get(options.language)?.() ?? [],
        syntaxHighlighting(syntaxColors),
        editorTheme,
        EditorView.theme({ '.cm-scroller': { fontSize: `${options.fontSize}px` } }),
        lineNumbers(),
        foldGutter(),
        bracketMatching(),
        search({ top: true }),
        history(),
        keymap.of([...defaultKeymap, ...historyKeymap, ...foldKeymap, ...searchKeymap]),
        EditorState.readOnly.of(options.readOnly),
        EditorView.updateListener.of(update => {
          if (update.docChanged) options.onChange(update.state.doc.toString());
        }),
      ],
    }),
  });
  return {
    setContent(content) {
      const { doc } = view.state;
      // What the user typed comes back from owners that keep it, and must not move the cursor.
      if (doc.length === content.length && doc.toString() === content) return;
      view.dispatch({ changes: { from: 0, to: doc.length, insert: content } });
    },
    dispose: () => view.destroy(),
  };
}
