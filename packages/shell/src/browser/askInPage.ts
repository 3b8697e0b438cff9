/**
 * Builds a modal dialog from a question, inside a closed shadow root, and resolves once when the
 * dialog closes. The form closes the dialog by itself and leaves the pressed button's index in
 * `returnValue`, from which the answer is read. The dialog's element is removed before the answer
 * is given, so nothing stays in the page.
 */
export interface Question {
  title: string;
  message: string;
  detail: string;
  buttons: string[];
  /** Asks for a text, too, with this one to start from. */
  text?: string;
}

/**
 * Shows a dialog over the page; answers the index of the chosen button, or -1, and the text. Runs beside the page's scripts,
 * from its text: it uses nothing from outside.
 */
export function askInPage(question: Question): Promise<{ button: number; text: string }> {
  const css = `
    :host { all: initial; color-scheme: light dark; }
    dialog { box-sizing: border-box; width: min(440px, 90vw); padding: 20px; border-radius: 8px;
      border: 1px solid color-mix(in srgb, CanvasText 20%, transparent); background: Canvas; color: CanvasText;
      font: 14px/1.45 system-ui, sans-serif; box-shadow: 0 8px 32px rgb(0 0 0 / 40%); }
    h1 { margin: 0 0 8px; font-size: 16px; }
    p { margin: 0 0 12px; white-space: pre-wrap; overflow-wrap: anywhere; }
    input { box-sizing: border-box; width: 100%; margin-bottom: 16px; padding: 6px 8px; font: inherit; }
    footer { display: flex; flex-direction: row-reverse; gap: 8px; }
    button { padding: 5px 16px; font: inherit; }`;

  return new Promise(resolve => {
    const host = document.createElement('div');
    const root = host.attachShadow({ mode: 'closed' });
    // A constructed sheet is no inline style, so a page's content policy for styles doesn't block
    // it.
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(css);
    root.adoptedStyleSheets = [sheet];

    // Texts go in as `textContent`, so markup in a message is shown and not parsed.
    const add = <Name extends keyof HTMLElementTagNameMap>(parent: Element, name: Name, text = '') => {
      const element = document.createElement(name);
      element.textContent = text;
      parent.append(element);
      return element;
    };
    const dialog = document.createElement('dialog');
    dialog.setAttribute('aria-label', question.title);
    add(dialog, 'h1', question.title);
    add(dialog, 'p', question.message);
    if (question.detail) add(dialog, 'p', question.detail);
    const form = add(dialog, 'form');
    form.method = 'dialog';
    // An empty `text` still gives a field; only a missing one gives none.
    const input = question.text === undefined ? undefined : add(form, 'input');
    if (input) input.value = question.text ?? '';
    const footer = add(form, 'footer');
    // The first button is the form's default, so Enter in the field answers 0; the reversed row
    // puts it at the end.
    for (const [index, label] of question.buttons.entries()) {
      add(footer, 'button', label).value = String(index);
    }

    // Escape closes without a button and leaves `returnValue` empty. That is checked first, since
    // `Number('')` is 0 and would pass for the first button.
    dialog.addEventListener('close', () => {
      host.remove();
      resolve({
        button: dialog.returnValue === '' ? -1 : Number(dialog.returnValue),
        text: input?.value ?? '',
      });
    });
    // The page behind must not take the keys.
    dialog.addEventListener('keydown', event => event.stopPropagation());
    root.append(dialog);
    document.documentElement.append(host);
    // Throws for a dialog that isn't in the document, so the host is appended first.
    dialog.showModal();
    input?.select();
  });
}
