/*
 * Drives a real browser through the shell and looks at it from both ends: `shell`, `window` and
 * `page` are the main process's side, while `client` runs code in the page over the debugging
 * port. One browser, window and document serve all the tests, which therefore depend on their
 * order and clean up listeners, zoom and spies that would disturb later ones. Most checks act on
 * one side and then wait for the effect on the other, since messages between the processes take
 * time. The tests that crash and close the page stand at the end.
 */
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { takePort } from '@velkor-desktop/testing/takePort';
import { type Browser, type Page as Client, chromium } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { buildBridge } from '../fixtures/buildBridge.ts';
import type { Page } from '../Page.ts';
import type { AppWindow } from './AppWindow.ts';
import { BrowserShell } from './BrowserShell.ts';

/**
 * The policy forbids inline scripts, so the page's first script has to be a file of its own beside
 * this document.
 */
const html = `<!doctype html>
<meta http-equiv="Content-Security-Policy" content="default-src 'self'; style-src 'self' 'unsafe-inline'">
<title>Test</title>
<body>
  <p>Hello</p>
  <a id="outside" href="https://example.com/away">away</a>
  <a id="new" href="https://github.com/x" target="_blank">new</a>
  <a id="mail" href="mailto:someone@example.com">mail</a>
  <a id="file" href="file:///etc/hostname">file</a>
  <input value="some text">
  <script type="module" src="./page.js"></script>`;

/** What the page's first script finds, before anything else has happened. */
const script = `
  globalThis.found = { ask: typeof ask, raw: typeof velkorTell + typeof velkorBridge };
  console.warn('The page', 1);`;

/**
 * Set once in `beforeAll` and shared by all tests; what one test does to the page is still there
 * for the next.
 */
let folder: string;
let bridge: string;
let shell: BrowserShell;
let window: AppWindow;
let page: AppWindow['webContents'];
let attached: Browser;
/** An automation client on the debugging port: it runs code as the page's own scripts do. */
let client: Client;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'velkor-shell-'));
  mkdirSync(join(folder, 'application'));
  writeFileSync(join(folder, 'application', 'package.json'), '{"name": "test", "version": "1.2.3"}');
  writeFileSync(join(folder, 'index.html'), html);
  writeFileSync(join(folder, 'page.js'), script);
  bridge = await buildBridge(join(folder, 'bridge'));

  // The port has to be known before the browser starts, as it goes in with the arguments.
  const port = await takePort();
  shell = await BrowserShell.open({
    dataFolder: join(folder, 'data'),
    installFolder: join(folder, 'application'),
    argv: ['node', 'main.js', `--remote-debugging-port=${port}`],
  });
  // Without a listener, the last window's end is that of the process.
  shell.app.on('window-all-closed', () => {});
  await shell.app.whenReady();
  // The bridge is given at creation, because it has to be in place before the first document
  // loads.
  window = shell.windows.create({
    webPreferences: { preload: bridge, webviewTag: true },
  });
  page = window.webContents;
  await window.loadFile(join(folder, 'index.html'));
  // The client connects after the document has loaded, so the page that it finds is already the
  // one under test.
  attached = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
  const [found] = attached.contexts()[0]?.pages() ?? [];
  if (!found) throw new Error('The debugging port shows no page');
  client = found;
});

// The folder goes last, because the browser's data lies in it.
afterAll(async () => {
  await attached.close();
  await shell.closeBrowser();
  rmSync(folder, { recursive: true });
});

/** Waits until the page has done what the shell wants of it by now, and the shell has heard what it told before. */
async function settle(): Promise<void> {
  // The empty function makes a round trip on the page's line. It rejects while the page has no
  // line, so this helps only with an open window.
  await page.run(() => {});
}

// `found` was recorded by `page.js` while the document loaded; here it is merely read. The two
// `typeof` results are joined, so two missing names give `undefinedundefined`.
test('the bridge script has run before the first script of the page, which cannot reach what it speaks with', async () => {
  expect(await client.evaluate('found')).toEqual({ ask: 'function', raw: 'undefinedundefined' });
});

test('no address leads out of the folder of the page', async () => {
  // `%2e%2e%2f` stands for `../`. Getting the page's own script back shows that the step upwards
  // was dropped, as the folder above holds no such file of the test.
  const read = `fetch('/%2e%2e%2fpage.js').then(response => response.text())`;
  expect(await client.evaluate(read)).toBe(script);
});

describe('requests', () => {
  test('arguments and results cross as they are', async () => {
    let given: unknown[] = [];
    let sender: Page | undefined;
    // The handler hands its arguments back, so one request tests the way in and the way out. Plain
    // JSON would lose the undefined value, the date, the bytes and the map.
    shell.messages.handle('echo', (event, ...args) => {
      sender = event.sender;
      given = args;
      return args;
    });
    // The page takes the answer apart into simple values, so that the check doesn't depend on how
    // the client itself carries dates and maps.
    const returned = await client.evaluate(`(async () => {
      const [none, date, bytes, map, record] =
        await ask('echo', undefined, new Date(5), new Uint8Array([1, 2]), new Map([[1, 'a']]), { a: [{ b: null }] });
      return [none === undefined, date.getTime(), bytes[1], map.get(1), record];
    })()`);
    expect(given).toEqual([
      undefined,
      new Date(5),
      new Uint8Array([1, 2]),
      new Map([[1, 'a']]),
      { a: [{ b: null }] },
    ]);
    expect(returned).toEqual([true, 5, 2, 'a', { a: [{ b: null }] }]);
    expect(sender).toBe(page);
  });

  test('an error of the handler keeps its message, name and fields', async () => {
    shell.messages.handle('break', async () => {
      throw Object.assign(new RangeError('Too many'), { statusCode: 409 });
    });
    // Spreading an error copies own enumerable fields such as `statusCode`, but not its message or
    // an inherited name, so these two are added by hand.
    const caught = `error => ({ ...error, stack: undefined, name: error.name, message: error.message })`;
    expect(await client.evaluate(`ask('break').catch(${caught})`)).toMatchObject({
      name: 'RangeError',
      message: 'Too many',
      statusCode: 409,
    });
  });

  test('a channel that nothing answers, and a result that cannot be copied, reject', async () => {
    // A function can't be copied to the page. What is thrown while the result is sent lands in the
    // same `catch` of `BrowserPage.#answer` as a failure of the handler, and so becomes a
    // rejection.
    shell.messages.handle('function', () => () => {});
    expect(await client.evaluate(`ask('nobody').catch(String)`)).toContain('nobody');
    expect(await client.evaluate(`ask('function').catch(String)`)).toContain('function');
  });
});

test('after a reload the page has a new bridge, which gets no answers to the requests of the old one', async () => {
  // Holds the resolvers in the order in which the requests came, so the test decides when each is
  // answered.
  const answers: ((value: string) => void)[] = [];
  shell.messages.handle('slow', () => new Promise(resolve => answers.push(resolve)));
  // From now on the page begins as the next one will: both number their requests alike.
  await client.reload();
  await client.evaluate(`void ask('slow')`);
  // The request must have reached the handler before the reload, or there would be no old answer
  // to hold back.
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  await client.reload();
  const asked = client.evaluate(`ask('slow')`);
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  // The old answer goes first. As both requests bear the same number, it would settle the new one
  // with `old` if it weren't tied to its own document.
  answers[0]?.('old');
  answers[1]?.('new');
  expect(await asked).toBe('new');
});

describe('published functions', () => {
  // With `false` the function may throw at once, with `true` it rejects later; `await` inside the
  // `try` catches both.
  test.each([false, true])('an error keeps its message, name and fields (rejected: %s)', async isLate => {
    const caught = await client.evaluate(`(async () => {
      try {
        await fail(${isLate});
      } catch (error) {
        return [error instanceof Error, error.name, error.message, error.code, error.details];
      }
    })()`);
    expect(caught).toEqual([true, 'TypeError', 'No such thing', 'ENOENT', { path: '/x' }]);
  });

  test('a callback is called until its registration is disposed, and what holds functions is frozen', async () => {
    await client.evaluate(`(() => {
      globalThis.heard = [];
      globalThis.registration = notes.listen((...args) => heard.push(args));
    })()`);
    page.send('note', 1, { a: [2] });
    await vi.waitFor(async () => expect(await client.evaluate('heard')).toEqual([[1, { a: [2] }]]));
    // The comma runs `dispose()` first and then returns whether `notes` is frozen.
    expect(await client.evaluate('registration.dispose(), Object.isFrozen(notes)')).toBe(true);
    page.send('note', 3);
    // `received()` still gets the message after the callback is gone. Waiting for it there proves
    // that 3 has arrived, so the unchanged count below is due to the disposal and not to a delay.
    await vi.waitFor(async () => expect(await client.evaluate('received().at(-1)')).toBe(3));
    expect(await client.evaluate('heard.length')).toBe(1);
  });
});

test('10,000 messages in a burst arrive once each, in order, in both directions', async () => {
  await client.evaluate('received().length');
  // Earlier tests have left notes in the list, so the burst is counted from here: after it there
  // must be 10,000 more, and the first new one has index 0.
  const before = await client.evaluate<number>('received().length');
  for (let index = 0; index < 10_000; index++) page.send('note', index);
  const isInOrder = `received().slice(${before}).every((value, index) => value === index)`;
  const isReceived = async () => expect(await client.evaluate('received().length')).toBe(before + 10_000);
  await vi.waitFor(isReceived);
  expect(await client.evaluate(isInOrder)).toBe(true);

  // The listener has to be there before the page starts to tell. The length shows a lost message,
  // and comparing each value with its index shows a changed order.
  const counted: unknown[] = [];
  shell.messages.on('count', (_event, value) => counted.push(value));
  await client.evaluate(`for (let index = 0; index < 10_000; index++) tell('count', index)`);
  await vi.waitFor(() => expect(counted).toHaveLength(10_000));
  expect(counted.every((value, index) => value === index)).toBe(true);
});

test('what is sent while the page is busy reaches it together, and leaves it time for its user', async () => {
  // The listener counts the first call of an uninterrupted run; the microtask sets the flag again
  // once that run is over. The value `long` blocks the page for 500 ms, in which the other
  // messages pile up.
  await client.evaluate(`(() => {
    globalThis.turns = 0;
    let isNewTurn = true;
    notes.listen(value => {
      if (isNewTurn) turns++;
      isNewTurn = false;
      queueMicrotask(() => { isNewTurn = true; });
      const end = performance.now() + (value === 'long' ? 500 : 0);
      while (performance.now() < end);
    });
  })()`);
  for (const value of ['long', ...Array(100).keys(), 'last']) {
    page.send('note', value);
    // Giving way to the event loop makes each message leave on its own, so it isn't the loop that
    // bundles them.
    await setImmediate();
  }
  await vi.waitFor(async () => expect(await client.evaluate('received().at(-1)')).toBe('last'));
  // 102 messages were sent. Handled one by one they would make 102 turns; fewer than 10 means that
  // the waiting ones came together.
  expect(await client.evaluate('turns')).toBeLessThan(10);
});

test('a message can be answered to the page that sent it', async () => {
  shell.messages.on('greet', (event, name) => event.reply('note', `Hello ${name}`));
  await client.evaluate(`tell('greet', 'page')`);
  await vi.waitFor(async () => expect(await client.evaluate('received().at(-1)')).toBe('Hello page'));
});

test('a listener that fails keeps no later message from its own', async () => {
  // Keeps the expected report out of the test's output and lets it be checked.
  const print = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failure = new Error('careless');
  shell.messages.on('careless', () => {
    throw failure;
  });
  shell.messages.handle('after', () => 'still here');
  // Both go out in one evaluation, the failing message first, so the answer to the second shows
  // that the failure stopped nothing behind it.
  expect(await client.evaluate(`tell('careless'), ask('after')`)).toBe('still here');
  expect(print).toHaveBeenCalledWith(expect.any(String), failure);
  print.mockRestore();
});

test('the bridge hears the console of the page', async () => {
  const lines: unknown[] = [];
  shell.messages.on('console', (_event, ...line) => lines.push(line));
  await client.evaluate(`console.debug('a', 1, { b: 2 })`);
  // The values arrive as texts: 1 becomes `'1'` and the object `'[object Object]'`, after the name
  // of the console method. The warning of `page.js` is missing, as it was written before this
  // listener existed.
  await vi.waitFor(() => expect(lines).toEqual([['debug', 'a', '1', '[object Object]']]));
});

describe('links', () => {
  test('the page stays where it is when a listener refuses the way', async () => {
    const wanted: string[] = [];
    page.on('will-navigate', (event, url) => {
      // `BrowserPage.mayNavigate` returns false once the default is prevented, and the browser
      // then stays on its document.
      event.preventDefault();
      wanted.push(url);
    });
    await client.click('#outside');
    await client.click('#mail');
    await client.click('#file');
    await client.evaluate(`location.href = 'https://example.com/script'`);
    const urls = [
      'https://example.com/away',
      'mailto:someone@example.com',
      'file:///etc/hostname',
      'https://example.com/script',
    ];
    await vi.waitFor(() => expect(wanted).toEqual(urls));
    expect(await client.evaluate('document.title')).toBe('Test');
    // Otherwise this listener would go on refusing navigations in later tests.
    page.removeAllListeners('will-navigate');
  });

  test('a link for a new window opens none, and is told of', async () => {
    const wanted: string[] = [];
    // `BrowserPage` calls this handler both for the bridge's `open-window` and for the browser's
    // own `Page.windowOpen`. The frame's `open()` has no address and is told of as `about:blank`.
    page.setWindowOpenHandler(({ url }) => {
      wanted.push(url);
      return { action: 'deny' };
    });
    await client.click('#new');
    await client.evaluate(`void open('https://github.com/y')`);
    // A frame has the browser's own function.
    await client.evaluate(`(() => {
      const frame = document.createElement('iframe');
      document.body.append(frame);
      frame.contentWindow.open();
      frame.remove();
    })()`);
    await vi.waitFor(() =>
      expect(wanted).toEqual(['https://github.com/x', 'https://github.com/y', 'about:blank']),
    );
    // `BrowserProcess` closes a new page only after the browser has attached it, so the extra
    // pages may be there for a moment.
    await vi.waitFor(() => expect(client.context().pages()).toHaveLength(1));
    expect(await client.evaluate('document.title')).toBe('Test');
  });
});

describe('menus and dialogs over the page', () => {
  test('a right click tells what was clicked', async () => {
    // Listening starts before the click, since an event that comes earlier would be lost.
    const clicked = once(page, 'context-menu');
    await client.click('#outside', { button: 'right' });
    const [, params] = await clicked;
    expect(params).toMatchObject({
      linkURL: 'https://example.com/away',
      linkText: 'away',
      isEditable: false,
      selectionText: '',
    });
  });

  test('a menu runs what was chosen with the keyboard, and tells that it has closed', async () => {
    const chosen: string[] = [];
    const closed = new Promise<void>(resolve => {
      shell.menus
        .buildFromTemplate([
          { label: 'First', click: () => chosen.push('first') },
          { label: 'Hidden', visible: false },
          { type: 'separator' },
          { label: 'More', submenu: [{ label: 'Inner', click: () => chosen.push('inner') }] },
        ])
        .popup({ window, x: 20, y: 20, callback: resolve });
    });
    // The menu has to stand in the page before keys are pressed, or they would go to the document
    // beneath.
    await settle();
    // One step down leads from `First` to `More`, past the hidden entry and the separator; the
    // right arrow opens the submenu and Enter takes `Inner`.
    for (const key of ['ArrowDown', 'ArrowRight', 'Enter']) await client.keyboard.press(key);
    await closed;
    expect(chosen).toEqual(['inner']);
  });

  test('a submenu opens under the pointer, and a click elsewhere closes the menu', async () => {
    const chosen: string[] = [];
    // Each opening needs a promise of its own, because it settles once, when that menu closes.
    const open = () =>
      new Promise<void>(resolve => {
        shell.menus
          .buildFromTemplate([
            { label: 'More', submenu: [{ label: 'Inner', click: () => chosen.push('inner') }] },
            { label: 'Other' },
          ])
          .popup({ window, x: 20, y: 20, callback: resolve });
      });
    const closed = open();
    await settle();
    // The menu's corner is at 20, 20, so this point lies on its first entry, `More`. Resting there
    // opens the submenu, which the click at 220, 40 then hits.
    await client.mouse.move(60, 40);
    await client.mouse.click(220, 40);
    await closed;
    expect(chosen).toEqual(['inner']);

    const dismissed = open();
    await settle();
    // This point lies outside the menu, so it closes without a choice and `chosen` stays as it
    // was.
    await client.mouse.click(500, 400);
    await dismissed;
    expect(chosen).toEqual(['inner']);
  });

  test('a shortcut of the application menu works though its entry is hidden, and not when the page makes it up', async () => {
    const pressed = vi.fn();
    shell.menus.setApplicationMenu(
      shell.menus.buildFromTemplate([
        { label: 'Zoom In alt', accelerator: 'CommandOrControl+numadd', visible: false, click: pressed },
      ]),
    );
    // The page must know the new shortcut first; otherwise the made-up key press would be ignored
    // for the wrong reason.
    await settle();
    await client.evaluate(
      `document.body.dispatchEvent(new KeyboardEvent('keydown', { key: '+', code: 'NumpadAdd', ctrlKey: true, bubbles: true }))`,
    );
    // Gives a wrongly reported shortcut the time to reach the shell before its absence is checked.
    await settle();
    expect(pressed).not.toHaveBeenCalled();
    // This press goes through the browser's input, unlike the dispatched event, whose `isTrusted`
    // is false.
    await client.keyboard.press('Control+NumpadAdd');
    await vi.waitFor(() => expect(pressed).toHaveBeenCalledOnce());
  });

  test('saving over a file asks first, also one whose path is in quotes, where the desktop has no file dialog', async () => {
    // Waits for a dialog that hasn't been handled yet, then presses the keys. A dialog is a `div`
    // without an id right under `html`; giving it one makes the next call wait for the next
    // dialog. Without keys it just waits.
    const press = async (...keys: string[]) => {
      const isNew = `(() => {
        const dialog = document.querySelector('html > div:not([id])');
        if (dialog) dialog.id = 'answered';
        return dialog !== null;
      })()`;
      await vi.waitFor(async () => expect(await client.evaluate(isNew)).toBe(true));
      for (const key of keys) await client.keyboard.press(key);
    };
    // With an empty search path no program of the desktop is found, so the dialogs appear in the
    // page.
    vi.stubEnv('PATH', '');
    const defaultPath = join(folder, 'index.html');
    let saved: string | undefined;
    const saving = shell.dialogs.showSaveDialog(window, { defaultPath }).then(({ filePath }) => {
      saved = filePath;
    });
    // The first Enter accepts the suggested path, which exists and so raises the question. The
    // second Enter takes the question's preset button, which doesn't overwrite, and the file
    // dialog comes back.
    await press('Enter');
    await press('Enter');
    await press();
    await client.keyboard.insertText(`"${defaultPath}"`);
    await client.keyboard.press('Enter');
    // The quoted path names the same existing file, so nothing may be saved before the question is
    // answered.
    expect(saved).toBeUndefined();
    // Tab moves to the other button, which agrees to the overwriting. The path that comes out has
    // no quotes.
    await press('Tab', 'Enter');
    await saving;
    expect(saved).toBe(defaultPath);
    vi.unstubAllEnvs();
  });

  test('a message box answers with the index of its button', async () => {
    const answer = shell.dialogs.showMessageBox(window, {
      title: 'Sure?',
      message: 'Really',
      buttons: ['Yes', 'No'],
    });
    await settle();
    // The focus starts on `Yes`, index 0; one Tab moves it to `No`, index 1.
    await client.keyboard.press('Tab');
    await client.keyboard.press('Enter');
    expect(await answer).toEqual({ response: 1 });
  });
});

test('the clipboard takes and gives texts, also through the editing entries of a menu', async () => {
  // The menu entry copies what is selected, so the selection is made before the menu opens.
  await client.evaluate(`document.querySelector('input').select()`);
  const closed = new Promise<void>(callback => {
    shell.menus.buildFromTemplate([{ role: 'copy' }]).popup({ window, callback });
  });
  await settle();
  await client.keyboard.press('Enter');
  await closed;
  const isCopied = async () => expect(await shell.clipboard.readText()).toBe('some text');
  // The menu may have closed before the browser has finished copying, hence the repeated reading.
  await vi.waitFor(isCopied);

  // Letters beyond ASCII show whether the text keeps its encoding both ways.
  await shell.clipboard.writeText('Grüße');
  expect(await shell.clipboard.readText()).toBe('Grüße');
});

test('a notification that has been closed listens no longer', () => {
  const { companion } = window;
  const notification = shell.createNotification({ title: 'Done' });
  notification.show();
  // `show` and `close` change the listeners at once, without waiting for the browser, so the
  // counts can be checked directly.
  expect(companion?.listenerCount('notification')).toBe(1);
  notification.close();
  expect(companion?.listenerCount('notification')).toBe(0);
});

test('the zoom level scales the page by 1.2 for each whole level, also after a reload', async () => {
  const width = await client.evaluate<number>('innerWidth');
  const isScaled = async () =>
    expect((await client.evaluate<number>('innerWidth')) * 1.2).toBeCloseTo(width, -1);
  page.setZoomLevel(1);
  await vi.waitFor(isScaled);
  await client.reload();
  // Checked without waiting: the zoom has to be in force as soon as the reload is done.
  await isScaled();
  expect(page.getZoomLevel()).toBe(1);
  // Level 0 means the factor 1.2 ** 0 = 1, which also gives later tests the usual size.
  page.setZoomLevel(0);
  await vi.waitFor(async () => expect(await client.evaluate('innerWidth')).toBe(width));
});

test('the pages follow the chosen colour scheme', async () => {
  const isDark = () => client.evaluate(`matchMedia('(prefers-color-scheme: dark)').matches`);
  shell.theme.themeSource = 'dark';
  // A chosen scheme counts at once, while the page follows a moment later.
  expect(shell.theme.shouldUseDarkColors).toBe(true);
  await vi.waitFor(async () => expect(await isDark()).toBe(true));
  shell.theme.themeSource = 'system';
  // Back on `system` the value comes from the desktop, with some delay. The test expects a desktop
  // that isn't dark.
  await vi.waitFor(() => expect(shell.theme.shouldUseDarkColors).toBe(false));
});

describe('embedded views', () => {
  // Collects the referrer of each request for a document, in order of arrival; an entry is
  // undefined where none was sent.
  const referrers: (string | undefined)[] = [];
  const scripts: Record<string, string> = {
    '/view.js': 'globalThis.ran = true;',
    '/worker.js': 'onmessage = ({ source }) => source.postMessage(typeof tell);',
  };
  const server = createServer((request, response) => {
    // The whole address is looked up, query included, so `/?id=7` isn't in the table and gets the
    // document.
    const script = scripts[request.url ?? ''];
    // The browser looks for a new version of a worker whenever it likes.
    if (!script) referrers.push(request.headers.referer);
    response.setHeader('Content-Type', script ? 'text/javascript' : 'text/html');
    response.end(script ?? '<p>View</p><script type="module" src="/view.js"></script>');
  });
  let address: string;

  beforeAll(async () => {
    // Port 0 lets the system choose a free one, so the address can be put together only once the
    // server listens. The host name gives the views another origin than the page's.
    await once(server.listen(0, '127.0.0.1'), 'listening');
    address = `http://one.webview.localhost:${(server.address() as AddressInfo).port}/`;
  });
  afterAll(() => {
    // `close` merely refuses new connections; those that the browser keeps open have to be ended
    // separately.
    server.close();
    server.closeAllConnections();
  });

  /** Puts a `webview` element into the page; answers its page in the main process and its frame. */
  async function embed(src: string, attributes = '') {
    // The element is inserted further down, and the event could come before a later listener.
    const attachedView = once(page, 'did-attach-webview');
    const preload = pathToFileURL(bridge);
    // The former view is removed first, so that the last frame of the page is the new view's.
    await client.evaluate(`(() => {
      document.querySelector('webview')?.remove();
      const html = '<webview src="${src}" preload="${preload}" ${attributes}></webview>';
      document.body.insertAdjacentHTML('beforeend', html);
    })()`);
    const [, view] = await attachedView;
    await once(view, 'did-finish-load');
    const frame = client.frames().at(-1);
    if (!frame) throw new Error('The view has no frame');
    return { view, frame };
  }

  test('a view has a bridge of its own, and cannot reach the page that shows it', async () => {
    const { view, frame } = await embed(`${address}?id=7`);
    const senders: Page[] = [];
    shell.messages.removeHandler('who');
    shell.messages.handle('who', ({ sender }) => void senders.push(sender));
    // The view asks first and the page second, which fixes the expected order of senders.
    await frame.evaluate(`ask('who')`);
    await client.evaluate(`ask('who')`);
    expect(senders).toEqual([view, page]);
    expect(view.hostWebContents).toBe(page);
    expect(await frame.evaluate('[globalThis.ran, location.search]')).toEqual([true, '?id=7']);
    // The view has another origin, so the browser itself bars it from the document of its parent.
    await expect(frame.evaluate('parent.document')).rejects.toThrow(/cross-origin|SecurityError/);
  });

  test('the bridge of a view can write its document anew, and post messages into it', async () => {
    const { view, frame } = await embed(address);
    view.send(
      'rewrite',
      `<script>addEventListener('message', event => { globalThis.posted = event.data; });</script>`,
    );
    // Sent right behind the rewriting without a wait: messages keep their order, so the new
    // document's listener is there when this one comes.
    view.send('post', { a: [1] });
    await vi.waitFor(async () => expect(await frame.evaluate('posted')).toEqual({ a: [1] }));
    expect(await frame.evaluate('typeof ask')).toBe('function');
  });

  test('a worker of a view runs, without the line on which the window tells the application of itself', async () => {
    const { frame } = await embed(address);
    // The browser holds new workers until they are told to run (`waitForDebuggerOnStart` in
    // `BrowserProcess`), so an answer at all shows that this one was let go. Its content is the
    // worker's `typeof tell`.
    const answer = frame.evaluate(`new Promise(async (resolve, reject) => {
      navigator.serviceWorker.onmessage = ({ data }) => resolve(data);
      const { installing } = await navigator.serviceWorker.register('/worker.js');
      installing.postMessage('');
    })`);
    await expect(answer).resolves.toBe('undefined');
  });

  test('links in a view are told of, also in a document that was written anew, and leave it as it is', async () => {
    const embedded = await embed(address);
    const view: Page = embedded.view;
    const { frame } = embedded;
    const wanted: string[] = [];
    view.on('will-navigate', (event, url) => {
      event.preventDefault();
      wanted.push(url);
    });
    view.setWindowOpenHandler(({ url }) => {
      wanted.push(url);
      return { action: 'deny' };
    });
    const link = '<a href="https://example.com/';
    view.send('rewrite', `${link}away">Away</a> ${link}new" target="_blank">New</a>`);
    for (const text of ['Away', 'New']) {
      await frame.click(`text=${text}`);
      // The link's text in lower case is the end of its address. Each click is awaited, so that
      // the last entry belongs to it.
      await vi.waitFor(() => expect(wanted.at(-1)).toBe(`https://example.com/${text.toLowerCase()}`));
    }
    expect(await frame.textContent('body')).toBe('Away New');
  });

  test('a view cannot send the page that shows it elsewhere', async () => {
    const { frame } = await embed(address);
    // Browsers let a frame steer the top page only after the user has acted in it. Without this
    // click the attempt could fail for that reason alone.
    await frame.click('p');
    const html = `<title>Taken</title><script>document.title += typeof ask;</script>`;
    const steer = `top.location = URL.createObjectURL(new Blob([${JSON.stringify(html)}], { type: 'text/html' }))`;
    await expect(frame.evaluate(steer)).rejects.toThrow(/navigate/);
    // Had the attempt succeeded, the title would begin with `Taken`.
    expect(await client.evaluate('document.title')).toBe('Test');
  });

  test('a view sends its referrer, hears its host page, and tells when it is ready', async () => {
    // Earlier views have left entries here; emptied, the list begins with the request of this
    // view.
    referrers.length = 0;
    const { view, frame } = await embed(`${address}?webviewId=1`, `httpreferrer="${address}"`);
    expect(referrers[0]).toBe(address);

    await client.evaluate(`document.querySelector('webview').send('note', { message: 'hi' })`);
    await vi.waitFor(async () => expect(await frame.evaluate('received()')).toEqual([{ message: 'hi' }]));
    expect(await client.evaluate(`document.querySelector('webview').getWebContentsId()`)).toBe(view.id);

    const destroyed = once(view, 'destroyed');
    await client.evaluate(`document.querySelector('webview').remove()`);
    await destroyed;
  });

  test('a view has developer tools of its own', async () => {
    const { view } = await embed(address);
    await client.evaluate(`(() => {
      const element = document.querySelector('webview');
      element.addEventListener('devtools-opened', () => { globalThis.opened = element.getWebContentsId(); });
      element.openDevTools();
    })()`);
    // The element hears of the opening by its own event, and its id must be that of the view's
    // page in the main process.
    await vi.waitFor(async () => expect(await client.evaluate('opened')).toBe(view.id));
    expect(view.isDevToolsOpened()).toBe(true);
    view.closeDevTools();
    // `BrowserPage` forgets the tools only when the browser reports their end, which comes after
    // the call has returned.
    await vi.waitFor(() => expect(view.isDevToolsOpened()).toBe(false));
  });

  test('a refused view shows nothing', async () => {
    const attachedView = vi.fn();
    page.once('did-attach-webview', attachedView);
    page.once('will-attach-webview', event => event.preventDefault());
    // Registered after the refusing listener, so the refusal has been spoken when this promise
    // settles.
    const refused = once(page, 'will-attach-webview');
    await client.evaluate(
      `document.body.insertAdjacentHTML('beforeend', '<webview src="https://example.com/">')`,
    );
    await refused;
    expect(attachedView).not.toHaveBeenCalled();
    // The listener was never called and would otherwise wait for the next view.
    page.removeListener('did-attach-webview', attachedView);
    expect(client.frames().at(-1)?.url()).toBe('about:blank');
    await client.evaluate(`document.querySelector('webview').remove()`);
  });

  test('an ordinary frame in the page has no bridge', async () => {
    // An empty frame shares the page's origin, so the page can look into its window directly.
    const found = await client.evaluate(`(() => {
      const frame = document.createElement('iframe');
      document.body.append(frame);
      const type = typeof frame.contentWindow.ask;
      frame.remove();
      return type;
    })()`);
    expect(found).toBe('undefined');
  });
});

test('a page that has crashed says so, and can be opened again', async () => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const crashed = once(page, 'render-process-gone');
  const [found] = attached.contexts();
  const session = await found?.newCDPSession(client);
  // Not awaited, and its failure ignored, because the crash may end the session before an answer
  // comes.
  session?.send('Page.crash').catch(() => {});
  await crashed;
  // Nobody is there to get this message; it must neither throw nor turn up later.
  page.send('note', 'lost');
  await window.loadFile(join(folder, 'index.html'));
  expect(await page.run(() => document.title)).toBe('Test');
  // What fails because of that is no news: said to the page, it would fail again.
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
});

test('a window that the user has closed opens again with its page when it is shown', async () => {
  const ready = vi.fn();
  page.on('dom-ready', ready);
  // Refusing the `close` event keeps the window object alive; it is merely hidden and can be shown
  // again.
  window.once('close', event => event.preventDefault());
  // Ends the client's page for good, so no test that needs `client` can follow.
  await client.close();
  await vi.waitFor(() => expect(window.isVisible()).toBe(false));
  expect(window.isDestroyed()).toBe(false);
  // The page has lost its line, so `send` drops the message.
  page.send('note', 'lost');

  window.show();
  await once(page, 'did-finish-load');
  // The reopened window starts with an empty document, whose event `BrowserPage` holds back as it
  // has no address yet; only the real document counts.
  expect(ready).toHaveBeenCalledOnce();
  expect(window.isVisible()).toBe(true);
});
