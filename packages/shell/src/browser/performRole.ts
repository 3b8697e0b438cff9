/*
 * Maps the roles of menu entries to calls on the window, its page or the application.
 * `performRole` looks the role up and runs what it finds.
 */
import type { AppWindow } from './AppWindow.ts';
import type { BrowserApplication } from './BrowserApplication.ts';

const ZOOM_STEP = 0.5;

/**
 * Keys must be in lower case, since the role is lowered before the lookup: `selectAll` finds
 * `selectall`.
 */
const actions: Record<string, (window: AppWindow, app: BrowserApplication) => void> = {
  undo: window => window.webContents.edit('undo'),
  redo: window => window.webContents.edit('redo'),
  cut: window => window.webContents.edit('cut'),
  copy: window => window.webContents.edit('copy'),
  paste: window => window.webContents.edit('paste'),
  selectall: window => window.webContents.edit('selectAll'),
  reload: window => window.webContents.reload(),
  toggledevtools: ({ webContents: page }) => {
    if (page.isDevToolsOpened()) page.closeDevTools();
    else page.openDevTools();
  },
  resetzoom: ({ webContents: page }) => page.setZoomLevel(0),
  // Steps are added to the current level: from 1 it goes to 1.5, and `resetzoom` returns to 0.
  zoomin: ({ webContents: page }) => page.setZoomLevel(page.getZoomLevel() + ZOOM_STEP),
  zoomout: ({ webContents: page }) => page.setZoomLevel(page.getZoomLevel() - ZOOM_STEP),
  togglefullscreen: window => window.toggleFullScreen(),
  minimize: window => window.minimize(),
  close: window => window.close(),
  quit: (_window, app) => app.quit(),
};

/** Does what a standard menu entry stands for. */
export function performRole(role: string, window: AppWindow, app: BrowserApplication): void {
  // A role without an entry here is passed over silently.
  actions[role.toLowerCase()]?.(window, app);
}
