/** The parts of the browser's extension interface that the companion uses. */
declare const chrome: {
  windows: {
    onBoundsChanged: Listenable<BrowserWindowState & { type: string }>;
    getAll(): Promise<(BrowserWindowState & { type: string })[]>;
    update(id: number, changes: { focused: boolean }): Promise<unknown>;
  };
  tabs: {
    query(filter: { windowType: 'app' }): Promise<{ id: number }[]>;
    setZoom(tab: number, factor: number): Promise<void>;
    onZoomChange: Listenable<{ newZoomFactor: number }>;
  };
  notifications: {
    create(id: string, options: object): Promise<string>;
    clear(id: string): Promise<boolean>;
    onClicked: Listenable<string>;
    onClosed: Listenable<string>;
  };
  offscreen: { createDocument(options: object): Promise<void> };
};

interface Listenable<Value> {
  addListener(listener: (value: Value) => void): void;
}

export interface BrowserWindowState {
  id: number;
  left: number;
  top: number;
  width: number;
  height: number;
  state: 'normal' | 'minimized' | 'maximized' | 'fullscreen';
}

/** What the main process can call in the companion. */
export type CompanionCalls = ReturnType<typeof companionWorker>;

/**
 * The background script of the companion extension. Runs from its text: it uses nothing from outside but `tell`, with which
 * it speaks to the main process.
 */
export function companionWorker(tell: (text: string) => void) {
  const notify = (...message: unknown[]) => tell(JSON.stringify(message));

  chrome.windows.onBoundsChanged.addListener(window => {
    if (window.type === 'app') notify('window', window);
  });
  chrome.tabs.onZoomChange.addListener(({ newZoomFactor }) => notify('zoom', newZoomFactor));
  chrome.notifications.onClicked.addListener(id => notify('notification', id, 'click'));
  chrome.notifications.onClosed.addListener(id => notify('notification', id, 'close'));

  return {
    async focusWindow() {
      const window = (await chrome.windows.getAll()).find(({ type }) => type === 'app');
      if (window) await chrome.windows.update(window.id, { focused: true });
    },

    async setZoom(factor: number) {
      const [tab] = await chrome.tabs.query({ windowType: 'app' });
      if (tab) await chrome.tabs.setZoom(tab.id, factor);
    },

    async showNotification(id: string, options: object) {
      await chrome.notifications.create(id, options);
    },

    async closeNotification(id: string) {
      await chrome.notifications.clear(id);
    },

    /** Only a document can reach the clipboard. */
    openClipboard() {
      return chrome.offscreen.createDocument({
        url: 'clipboard.html',
        reasons: ['CLIPBOARD'],
        justification: 'The application copies and pastes texts',
      });
    },
  };
}
