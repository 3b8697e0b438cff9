/*
 * Holds the labels, shortcuts and submenus that a role stands for, as plain data. MenuEntry looks
 * a role up here after putting it in small letters, so a key with a capital would never be found,
 * and a role without a key makes it throw. Submenus name further roles, which are looked up in the
 * same way when their entries are built: `editMenu` leads to `selectAll`, and that to "Select All"
 * with its shortcut.
 */
import type { MenuItemTemplate } from '../Menus.ts';

/** Electron's own one also has "Zoom", which does nothing outside macOS. */
const windowEntries: MenuItemTemplate[] = [{ role: 'minimize' }, { role: 'close' }];

/** The standard entries by role, in small letters: what each shows, and what it holds. */
export const menuRoles: Record<string, MenuItemTemplate> = {
  undo: { label: 'Undo', accelerator: 'CommandOrControl+Z' },
  redo: { label: 'Redo', accelerator: 'Shift+CommandOrControl+Z' },
  cut: { label: 'Cut', accelerator: 'CommandOrControl+X' },
  copy: { label: 'Copy', accelerator: 'CommandOrControl+C' },
  paste: { label: 'Paste', accelerator: 'CommandOrControl+V' },
  selectall: { label: 'Select All', accelerator: 'CommandOrControl+A' },
  reload: { label: 'Reload', accelerator: 'CommandOrControl+R' },
  toggledevtools: { label: 'Toggle Developer Tools', accelerator: 'Shift+CommandOrControl+I' },
  resetzoom: { label: 'Actual Size', accelerator: 'CommandOrControl+0' },
  zoomin: { label: 'Zoom In', accelerator: 'CommandOrControl+Plus' },
  zoomout: { label: 'Zoom Out', accelerator: 'CommandOrControl+-' },
  togglefullscreen: { label: 'Toggle Full Screen', accelerator: 'F11' },
  minimize: { label: 'Minimize', accelerator: 'CommandOrControl+M' },
  close: { label: 'Close Window', accelerator: 'CommandOrControl+W' },
  quit: { label: 'Quit', accelerator: 'CommandOrControl+Q' },
  help: { label: 'Help', submenu: [] },
  filemenu: { label: 'File', submenu: [{ role: 'close' }, { role: 'quit' }] },
  editmenu: {
    label: 'Edit',
    submenu: [
      { role: 'undo' },
      { role: 'redo' },
      { type: 'separator' },
      { role: 'cut' },
      { role: 'copy' },
      { role: 'paste' },
      { role: 'selectAll' },
    ],
  },
  viewmenu: {
    label: 'View',
    submenu: [
      { role: 'reload' },
      { role: 'toggleDevTools' },
      { type: 'separator' },
      { role: 'resetZoom' },
      { role: 'zoomIn' },
      { role: 'zoomOut' },
      { type: 'separator' },
      { role: 'togglefullscreen' },
    ],
  },
  windowmenu: { label: 'Window', submenu: windowEntries },
};

/**
 * Serves both MenuTrees and, outside macOS, Electron's own Menu. Electron fills in roles from its
 * own lists, not from `menuRoles`, so the window menu has to name its entries here for both to
 * show the same ones.
 */
export const defaultMenu: MenuItemTemplate[] = [
  { role: 'fileMenu' },
  { role: 'editMenu' },
  { role: 'viewMenu' },
  { role: 'windowMenu', submenu: windowEntries },
];
