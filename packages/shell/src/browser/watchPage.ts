/** A shortcut as a key event shows it. */
export interface Shortcut {
  id: string;
  ctrl: boolean;
  shift: boolean;
  alt: boolean;
  meta: boolean;
  /** The character, or the name, that the key gives; or `code`, its place on the keyboard. */
  key?: string;
  code?: string;
}

/**
 * Keeps the browser's own menus, windows and shortcuts out of the page, and tells the main process what the user wanted.
 * Runs in the bridge's script context, from its text: it uses nothing from outside.
 */
export function watchPage(
  bridge: { tell: (text: string) => void; shortcuts: Shortcut[] },
  newWindowEvent: string,
  isMac: boolean,
): void {
  const notify = (...message: unknown[]) => bridge.tell(JSON.stringify(message));

  /** Also when the document is written anew, which forgets its listeners. A known one isn't added twice. */
  const keepListening = (name: string, listener: (event: Event) => void, options?: { capture: boolean }) => {
    const listen = () => addEventListener(name, listener, options);
    listen();
    new MutationObserver(listen).observe(document, { childList: true });
  };

  /**
   * Listens after every listener of the page, so that what the page does itself counts. Only clicks may be made up by it, since
   * the browser follows links at those, too.
   */
  const afterPage = <Name extends keyof WindowEventMap>(
    name: Name,
    listener: (event: WindowEventMap[Name]) => void,
  ) => {
    const last = (event: WindowEventMap[Name]) => {
      if ((event.isTrusted || name === 'click') && !event.defaultPrevented) listener(event);
    };
    const moveToEnd = () => {
      removeEventListener(name, last);
      addEventListener(name, last);
    };
    keepListening(name, moveToEnd, { capture: true });
  };

  const linkAt = (event: Event) =>
    event.composedPath().find(target => target instanceof HTMLAnchorElement && target.href !== '');

  afterPage('contextmenu', event => {
    event.preventDefault();
    const link = linkAt(event);
    const [target] = event.composedPath();
    const field =
      target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement ? target : undefined;
    const isEditable = field
      ? !field.readOnly && !field.disabled
      : target instanceof HTMLElement && target.isContentEditable;
    const selected = field
      ? field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)
      : String(getSelection());
    notify('context-menu', {
      x: event.clientX,
      y: event.clientY,
      linkURL: link instanceof HTMLAnchorElement ? link.href : '',
      // biome-ignore lint/performance/useDomNodeTextContent: what stands on lines of its own must stay apart
      linkText: link instanceof HTMLAnchorElement ? link.innerText : '',
      selectionText: selected,
      isEditable,
      editFlags: {
        canCut: isEditable && selected !== '',
        canCopy: selected !== '',
        canPaste: isEditable,
        canSelectAll: true,
      },
    });
  });

  const followLink = (event: MouseEvent) => {
    const link = linkAt(event);
    if (!(link instanceof HTMLAnchorElement)) return;
    const opensWindow =
      event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey || link.target === '_blank';
    if (opensWindow) {
      event.preventDefault();
      notify('open-window', link.href);
    } else if (!/^(https?|blob|data|javascript):/.test(link.href)) {
      event.preventDefault();
      notify('navigate', link.href);
    }
  };
  afterPage('click', followLink);
  afterPage('auxclick', followLink);
  keepListening(newWindowEvent, event => {
    event.preventDefault();
    if (event instanceof CustomEvent) notify('open-window', event.detail);
  });

  const browserKeys = /^(F1|F3|F5|F6|F7|F10|F11|F12|Browser\w+)$/;
  const browserLetters = 'abcdefghijklmnopqrstuvwxyz0123456789+-=';
  const editingLetters = 'acvxyz';
  afterPage('keydown', event => {
    const { key, code, ctrlKey, shiftKey, altKey, metaKey } = event;
    const character = key.toLowerCase();
    // On most keyboards, plus is the shifted equals sign.
    const typed = character === '=' ? '+' : character;
    const isSymbol = key.length === 1 && !/[a-z0-9]/i.test(key);
    const shortcut = bridge.shortcuts.find(
      ({ ctrl, shift, alt, meta, ...wanted }) =>
        ctrl === ctrlKey &&
        alt === altKey &&
        meta === metaKey &&
        (shift === shiftKey || isSymbol) &&
        (wanted.code ? wanted.code === code : wanted.key === typed && !code.startsWith('Numpad')),
    );
    if (shortcut) notify('shortcut', shortcut.id);
    // On a Mac, Option and Control edit text, and Command+H hides the window.
    const isSystems = isMac && (!metaKey || (character === 'h' && !shiftKey));
    const isBrowsers =
      browserKeys.test(key) ||
      (!isSystems &&
        ((altKey && /^(ArrowLeft|ArrowRight|Home|[def])$/.test(key)) ||
          ((ctrlKey || metaKey) &&
            browserLetters.includes(character) &&
            !editingLetters.includes(character))));
    if (shortcut || isBrowsers) event.preventDefault();
  });

  const dark = matchMedia('(prefers-color-scheme: dark)');
  dark.addEventListener('change', () => notify('dark', dark.matches));
}
