/**
 * Builds nested menus as popovers in a closed shadow root and settles a promise with the user's
 * choice. Each entry becomes a list item, and a submenu is put inside the menu element of its
 * entry, so that removing a menu also removes what was opened from it. Choice, dismissal and loss
 * of the window's focus all end in `finish`, which takes the whole tree away, gives the focus back
 * and answers undefined if nothing was chosen.
 */
export interface DrawnEntry {
  id: number;
  label: string;
  type: string;
  /** The shortcut as the user reads it. */
  shortcut: string;
  icon: string;
  enabled: boolean;
  checked: boolean;
  submenu: DrawnEntry[];
}

/**
 * Draws a menu over the page, as the browser has none for others to fill; answers the chosen entry's id. Runs beside the
 * page's scripts, from its text: it uses nothing from outside.
 */
export function drawMenu(entries: DrawnEntry[], x: number, y: number): Promise<number | undefined> {
  // Browsers centre popovers by default; `inset: auto` and `margin: 0` undo that, so that the left
  // and top set in `open` decide the place.
  const css = `
    :host { all: initial; color-scheme: light dark; }
    menu { position: fixed; inset: auto; margin: 0; padding: 4px; box-sizing: border-box; min-width: 160px;
      max-height: 100vh; overflow: auto; border: 1px solid color-mix(in srgb, CanvasText 20%, transparent);
      border-radius: 6px; background: Canvas; color: CanvasText; font: 13px system-ui, sans-serif;
      box-shadow: 0 4px 16px rgb(0 0 0 / 30%); }
    li { display: grid; grid-template-columns: 18px 1fr auto; align-items: center; gap: 6px; padding: 5px 10px 5px 4px;
      border-radius: 4px; list-style: none; white-space: nowrap; cursor: default; outline: none; }
    li:focus { background: Highlight; color: HighlightText; }
    li[aria-disabled=true] { opacity: 0.45; }
    li[role=separator] { height: 1px; margin: 4px 0; padding: 0; background: CanvasText; opacity: 0.15; }
    small { margin-left: 18px; font-size: 12px; opacity: 0.7; }
    img { width: 16px; height: 16px; }`;

  return new Promise(resolve => {
    // Read before the menu takes the focus, since `finish` gives it back to this element.
    const focused = document.activeElement;
    const host = document.createElement('div');
    const root = host.attachShadow({ mode: 'closed' });
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(css);
    root.adoptedStyleSheets = [sheet];

    const finish = (chosen?: number) => {
      // Several listeners lead here, and the one for blur outlives a choice. Only the first call
      // counts: later ones find the host already removed.
      if (!host.isConnected) return;
      host.remove();
      if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
      resolve(chosen);
    };

    const open = (list: DrawnEntry[], left: number, top: number, parent: Node) => {
      const menu = document.createElement('menu');
      menu.setAttribute('role', 'menu');
      // Opening an auto popover closes the others except those it is nested in, which is why a
      // submenu must be appended to its parent menu.
      menu.popover = 'auto';
      menu.append(...list.map(entry => draw(entry, menu)));
      parent.appendChild(menu);
      menu.showPopover();
      // A popover has no size until it is shown, so it is measured now and then moved. In a window
      // 1000 wide, a menu of 200 asked for at 900 goes to 800; one larger than the window starts
      // at 0.
      const { width, height } = menu.getBoundingClientRect();
      menu.style.left = `${Math.max(0, Math.min(left, innerWidth - width))}px`;
      menu.style.top = `${Math.max(0, Math.min(top, innerHeight - height))}px`;
      return menu;
    };

    // The entries that can have the focus: separators have no `tabIndex` of 0, and open submenus,
    // which are children of the same element, are left out by their role. Disabled entries count.
    const items = (menu: Element) =>
      Array.from(menu.children).filter(
        item => item instanceof HTMLElement && item.tabIndex === 0 && item.role !== 'menu',
      );

    const move = (menu: Element, from: Element, step: number) => {
      const list = items(menu);
      // Wraps at both ends. Of four entries, down from the last gives 4 % 4 = 0, the first; up
      // from the first gives -1, which `at` counts from the end.
      const next = list.at((list.indexOf(from) + step) % list.length);
      if (next instanceof HTMLElement) next.focus();
    };

    const draw = (
      { id, label, type, shortcut, icon, enabled, checked, submenu }: DrawnEntry,
      menu: HTMLElement,
    ) => {
      const item = document.createElement('li');
      if (type === 'separator') {
        item.setAttribute('role', 'separator');
        return item;
      }
      item.tabIndex = 0;
      const isChoice = type === 'checkbox' || type === 'radio';
      item.setAttribute('role', isChoice ? `menuitem${type}` : 'menuitem');
      // A disabled entry keeps its place in the keyboard order and is only marked; `choose` and
      // `openSubmenu` refuse it.
      item.setAttribute('aria-disabled', String(!enabled));
      if (isChoice) item.setAttribute('aria-checked', String(checked));
      // An icon takes the place of the check mark, so a checked entry with an icon shows its state
      // only through `aria-checked`.
      const mark = icon ? document.createElement('img') : document.createElement('span');
      if (mark instanceof HTMLImageElement) mark.src = icon;
      else mark.textContent = checked ? '✓' : '';
      const text = document.createElement('span');
      text.textContent = label;
      const hint = document.createElement('small');
      hint.textContent = submenu.length > 0 ? '▸' : shortcut;
      item.append(mark, text, hint);

      let opened: HTMLElement | undefined;
      const openSubmenu = () => {
        if (opened?.isConnected || !enabled || submenu.length === 0) return opened;
        const { right, top } = item.getBoundingClientRect();
        opened = open(submenu, right, top, menu);
        // The event also comes after opening, hence the test. A submenu that was closed is
        // removed, so that `isConnected` is false and the next call draws a new one.
        opened.addEventListener('toggle', () => opened?.matches(':popover-open') || opened?.remove());
        return opened;
      };
      const choose = () => {
        if (!enabled) return;
        if (submenu.length === 0) finish(id);
        else {
          const [first] = items(openSubmenu() ?? item);
          if (first instanceof HTMLElement) first.focus();
        }
      };
      item.addEventListener('pointerenter', () => {
        item.focus();
        // Closes the submenus of the neighbouring entries but keeps this entry's own, which would
        // otherwise be drawn again.
        for (const other of Array.from(menu.children)) {
          if (other !== opened && other.role === 'menu') other.remove();
        }
        openSubmenu();
      });
      item.addEventListener('click', choose);
      item.addEventListener('keydown', event => {
        // Window listeners that wait for bubbling, such as those of `watchPage`, don't see keys
        // pressed in the menu, and the browser doesn't scroll or move the focus at them.
        event.stopPropagation();
        event.preventDefault();
        if (event.key === 'ArrowDown') move(menu, item, 1);
        else if (event.key === 'ArrowUp') move(menu, item, -1);
        else if (event.key === 'Enter' || event.key === ' ') choose();
        else if (event.key === 'ArrowRight' && submenu.length > 0) choose();
        else if (event.key === 'Escape' || event.key === 'ArrowLeft') {
          // The outermost menu stands directly in the shadow root and has no parent element: there
          // Escape ends everything and the left arrow does nothing.
          const parent = menu.parentElement?.closest('menu');
          if (parent) move(parent, parent.querySelector('li:has(+ menu)') ?? item, 0);
          if (parent) menu.remove();
          else if (event.key === 'Escape') finish();
        }
      });
      return item;
    };

    // The host must be in the document first, as `showPopover` throws for an element outside it.
    document.documentElement.append(host);
    const menu = open(entries, x, y, root);
    const [first] = items(menu);
    if (first instanceof HTMLElement) first.focus();
    // A click elsewhere, or another window in front, closes the menu.
    menu.addEventListener('toggle', () => menu.matches(':popover-open') || finish());
    addEventListener('blur', () => finish(), { once: true });
  });
}
