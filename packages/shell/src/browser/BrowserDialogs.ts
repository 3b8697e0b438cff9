/*
 * Shows dialogs by trying the ways to do so in turn. A file dialog goes to `zenity`, then to
 * `kdialog`, and only when neither can show itself to a text field in the page, which asks until
 * the path will do or the user gives up. Messages go straight to the page, so they need an open
 * window. Throughout, an empty list of paths means that the user cancelled, while `undefined`
 * means that a program couldn't ask.
 */
import { execFile } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { isAbsolute, join, resolve as resolvePath } from 'node:path';
import type { Dialogs, MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from '../Dialogs.ts';
import { askInPage } from './askInPage.ts';
import type { BrowserPage } from './BrowserPage.ts';
import { type FileDialog, kdialogArguments, zenityArguments } from './fileDialogArguments.ts';

/** File dialogs of the desktop where it has a program for them, else a small one over the page; messages over the page. */
export class BrowserDialogs implements Dialogs {
  /**
   * Asked anew for each dialog, since the window may have come or gone since the last one.
   */
  readonly #page: () => BrowserPage | undefined;
  readonly #homeFolder: string;

  /** Given the page of the window, when there is one. */
  constructor(page: () => BrowserPage | undefined, homeFolder: string) {
    this.#page = page;
    this.#homeFolder = homeFolder;
  }

  async showOpenDialog(
    _window: unknown,
    options: OpenDialogOptions,
  ): Promise<{ canceled: boolean; filePaths: string[] }> {
    const filePaths = await this.#choose({
      ...options,
      isSave: false,
      isFolder: options.properties?.includes('openDirectory') ?? false,
      isMultiple: options.properties?.includes('multiSelections') ?? false,
    });
    return { canceled: filePaths.length === 0, filePaths };
  }

  async showSaveDialog(
    _window: unknown,
    options: SaveDialogOptions,
  ): Promise<{ canceled: boolean; filePath: string }> {
    // A cancelled dialog gives an empty list, and the default turns that into the empty path.
    const [filePath = ''] = await this.#choose({
      ...options,
      isSave: true,
      isFolder: false,
      isMultiple: false,
    });
    return { canceled: filePath === '', filePath };
  }

  async showMessageBox(_window: unknown, options: MessageBoxOptions): Promise<{ response: number }> {
    const page = this.#page();
    if (!page) throw new Error(`No window is open for the message "${options.message}"`);
    const { title = '', message, detail = '', buttons = ['OK'] } = options;
    const { button } = await page.run(askInPage, { title, message, detail, buttons });
    // An answer of -1 counts as the last button: with `['Save', 'Cancel']` it becomes 1.
    return { response: button === -1 ? buttons.length - 1 : button };
  }

  showErrorBox(title: string, content: string): void {
    console.error(`${title}: ${content}`);
    // Not awaited, and a failure is dropped: without a window the message can't be shown, but the
    // console has it already.
    this.showMessageBox(undefined, { title, message: content }).catch(() => {});
  }

  async #choose(dialog: FileDialog): Promise<string[]> {
    const programs = { zenity: zenityArguments, kdialog: kdialogArguments };
    for (const [program, toArguments] of Object.entries(programs)) {
      const paths = await runProgram(program, toArguments(dialog));
      // An empty list is truthy, so cancelling in the first program doesn't open the second.
      if (paths) return paths;
    }
    return this.#askForPath(dialog);
  }

  /**
   * Gives one path at most, also when several may be chosen.
   */
  async #askForPath({
    title,
    isSave,
    isFolder,
    defaultPath = '',
    buttonLabel,
  }: FileDialog): Promise<string[]> {
    const page = this.#page();
    // With nowhere to ask, the dialog counts as cancelled.
    if (!page) return [];
    const confirm = buttonLabel ?? (isSave ? 'Save' : 'Open');
    // The user sees where a file goes.
    let text = isAbsolute(defaultPath) ? defaultPath : join(`${this.#homeFolder}/`, defaultPath);
    // Tells in the next round why the last path was turned down; `text` keeps what was typed, so
    // the user can correct it.
    let detail = '';
    for (;;) {
      const answer = await page.run(askInPage, {
        title: title ?? confirm,
        message: isFolder ? 'Path of the folder:' : 'Path of the file:',
        detail,
        buttons: [confirm, 'Cancel'],
        text,
      });
      // Explorer copies a path in quotes.
      text = answer.text.trim().replace(/^"(.*)"$/, '$1');
      if (answer.button !== 0 || text === '') return [];
      // With the home folder `/home/me`, both `~/a.txt` and `a.txt` become `/home/me/a.txt`. A
      // name such as `~other` is left alone, as the tilde must be followed by a slash or the end.
      const path = resolvePath(this.#homeFolder, text.replace(/^~(?=\/|$)/, this.#homeFolder));
      const existing = existsSync(path) ? statSync(path) : undefined;
      if (isSave && existing?.isDirectory()) {
        detail = `${path} is a folder.`;
      } else if (isSave) {
        // A user who declines to replace the file is asked for a path again.
        if (!existing || (await mayReplace(page, path))) return [path];
        // Clears a complaint about an earlier path, which would not fit this one.
        detail = '';
      } else {
        if (existing) return [path];
        detail = `There is no ${path}.`;
      }
    }
  }
}

async function mayReplace(page: BrowserPage, path: string): Promise<boolean> {
  // The first button has the focus: a second Enter must not replace the file.
  const { button } = await page.run(askInPage, {
    title: 'Replace the file?',
    message: `${path} exists already. Saving replaces what is in it.`,
    detail: '',
    buttons: ['Cancel', 'Replace'],
  });
  // Anything but a click on "Replace" keeps the file, -1 included.
  return button === 1;
}

/** The chosen paths, none when the user cancelled; undefined when the program is not there or can't show itself. */
function runProgram(program: string, args: string[]): Promise<string[] | undefined> {
  return new Promise(resolve => {
    execFile(program, args, (error, output, errors) => {
      // Each path has a line: `/a\n/b\n` gives `/a` and `/b`, without the empty piece after the
      // last break.
      if (!error) return resolve(output.split('\n').filter(path => path !== ''));
      // Exit code 1 means cancelled, unless the program complains about the display. A program
      // that isn't installed has the code `ENOENT`, so the next way is tried.
      resolve(error.code === 1 && !/display/i.test(errors) ? [] : undefined);
    });
  });
}
