/*
 * Runs the real `ApplicationMain` against a shell that records calls instead of opening windows,
 * with real files in a temporary home folder. `beforeEach` makes a new home and shell,
 * `startApplication` starts on them, and `request` asks what the main window's page would ask.
 * Results are read from the shell's recorded calls, its exit code and the files on disk, with
 * `settings` for the saved configuration. Quitting is asynchronous, so most tests wait for
 * `exitCode` before they look at what was written. `afterEach` quits whatever still runs, and must
 * have seen it end before it removes the home.
 */
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { MenuTree } from '@velkor-desktop/shell/menu/MenuTree';
import type { Page } from '@velkor-desktop/shell/Page';
import { FakePage } from '@velkor-desktop/shell/testing/FakePage';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createDirectories } from '../directories/createDirectories.ts';
import type { Host } from '../host/Host.ts';
import { product } from '../product/product.ts';
// Much code, which the first test would have to wait for.
import '../startup/PluginSystem.ts';
import { writeExtension } from '@velkor-desktop/testing/writeExtension';
import { Certificates } from '../certificates/Certificates.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { applicationFilesIn } from '../window/ApplicationFiles.ts';
import { ApplicationMain } from './ApplicationMain.ts';

const levels = ['log', 'warn', 'trace', 'debug', 'error'] as const;
let home: string;
let shell: RecordingShell;
/** What the page's user has just typed into a setting, and the page would save only a moment later. */
let typed: string | undefined;

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'velkor-application-'));
  shell = new RecordingShell();
  typed = undefined;
  // Has to listen before the application starts, or the main window's page would be created
  // without the answer to closing.
  shell.app.on('web-contents-created', (_event, page) => answerClosing(page));
  // The application redirects the console for good.
  for (const level of levels) vi.spyOn(console, level).mockImplementation(() => {});
});

// The order matters: the application writes files while it quits, so the folder is removed after
// the exit code is there. The console stays silenced until then, too. A test that has already quit
// merely asks once more.
afterEach(async () => {
  shell.app.quit();
  await vi.waitFor(() => expect(shell.app.exitCode).toBeDefined());
  vi.restoreAllMocks();
  rmSync(home, { recursive: true });
});

/** Does as the page's bridge does when it hears that the page is closed. */
function answerClosing(page: Page): void {
  // Keeps the original under another name, bound to its page. The replacement below would
  // otherwise call itself without end.
  const send = page.send.bind(page);
  page.send = (channel, ...args) => {
    send(channel, ...args);
    if (channel !== 'page:closing') return;
    // The save is requested before the answer goes out, as the application may go on closing once
    // it has the answer. The request's own result isn't awaited.
    if (typed) void request('configuration-registry:updateConfigurationValue', 'sample.typed', typed);
    // The answer comes back on the same channel that carried the question.
    shell.messages.send(page, channel);
  };
}

/**
 * `host` replaces single properties of the test machine, such as its platform. `args` follow the
 * two entries that precede a program's own arguments in `argv`.
 */
async function startApplication(host: Partial<Host> = {}, ...args: string[]): Promise<ApplicationMain> {
  const argv = ['velkor', 'index.js', ...args];
  const machine = createTestHost({ homeFolder: home, ...host });
  const application = new ApplicationMain({
    shell,
    host: machine,
    product,
    directories: createDirectories(machine, product),
    files: applicationFilesIn('/opt/velkor'),
    extensions: { builtIn: join(home, 'built-in'), argv },
    argv,
  });
  // Resolves for a start that fails as well: the tests of failures look at the dialogs and the
  // exit code after it, and expect no exception here.
  await application.main();
  await application.started;
  return application;
}

/** Asks as the main window's page does. */
async function request(channel: string, ...args: unknown[]): Promise<unknown> {
  // Takes the first window, which is the main one. Requests from other pages have to go through
  // `shell.messages.invoke` with that page, as a test below does.
  const [window] = shell.windows.getAllWindows();
  if (!window) throw new Error('There is no window');
  return shell.messages.invoke(window.webContents, channel, ...args);
}

/**
 * Reads the file anew at each call, so it shows what has really been saved. It throws while there
 * is no file, which `vi.waitFor` takes as a reason to try again.
 */
const settings = (): unknown =>
  JSON.parse(readFileSync(join(home, '.config/containers/velkor-desktop/settings.json'), 'utf-8'));

test('opens its window, gets ready and tells the page', async () => {
  await startApplication();
  const [window] = shell.windows.getAllWindows();
  expect(window?.isVisible()).toBe(true);
  expect(window?.webContents.url).toBe('file:///opt/velkor/renderer/index.html');
  await expect(request('extension-system:isReady')).resolves.toEqual({ result: true });
  await expect(request('extension-system:isExtensionsStarted')).resolves.toEqual({ result: true });
  const events = window?.webContents.sent.filter(([channel]) => channel === 'api-sender');
  // The last three events are compared with their order. What was sent before them is left open,
  // so further events during the start don't break the test.
  expect(events?.slice(-3)).toEqual([
    ['api-sender', 'starting-extensions', 'true'],
    ['api-sender', 'extensions-started'],
    ['api-sender', 'explore-features-loaded'],
  ]);
});

test('only extensions that the user has installed wait for the system’s certificates', async () => {
  // Stands for a certificate search that goes on until the test resolves it.
  const certificates = Promise.withResolvers<void>();
  // Mocked on the prototype, because the application creates its own instance, which the test
  // can't reach.
  vi.spyOn(Certificates.prototype, 'init').mockReturnValue(certificates.promise);
  const plugins = join(home, '.local/share/containers/velkor-desktop/plugins');
  // `engine` is only built in, `own` is only in the user's folder, and `updated` is in both: a
  // built-in extension with a newer copy among the user's.
  for (const name of ['engine', 'updated']) {
    await writeExtension(join(home, 'built-in', name, 'builtin', `${name}.cdix`), { name });
  }
  for (const name of ['updated', 'own']) await writeExtension(join(plugins, name), { name });
  const expectStates = (states: Record<string, string>): Promise<void> =>
    vi.waitFor(
      async () => {
        // The array has to match in length and order too, so the names passed in must stand in the
        // order in which the application lists them.
        const result = Object.entries(states).map(([name, state]) => ({ name, state }));
        expect(await request('extension-loader:listExtensions')).toMatchObject({ result });
      },
      { timeout: 10_000 },
    );
  // Not awaited yet, because the states in between are what counts: `own` has to be seen waiting
  // while the certificates are still pending.
  const started = startApplication();
  // `updated` doesn't wait although it has a copy in the user's folder, since it is built in as
  // well.
  await expectStates({ engine: 'started', own: 'starting', updated: 'started' });
  certificates.resolve();
  await expectStates({ engine: 'started', own: 'started', updated: 'started' });
  await started;
});

test('says why it did not start, and does not end with code 0', async () => {
  // A folder in the place of the settings file makes reading it fail on any system, without a
  // change of permissions.
  mkdirSync(join(home, '.config/containers/velkor-desktop/settings.json'), { recursive: true });
  await startApplication();
  expect(shell.callsOf('dialogs.showErrorBox')).toEqual([
    ['Velkor Desktop did not start', expect.stringContaining('settings.json')],
  ]);
  shell.app.quit();
  // Even an orderly quit afterwards has to report the failed start through code 1.
  await vi.waitFor(() => expect(shell.app.exitCode).toBe(1));
});

test('on a drive that can’t lock files, it says so, and what helps', async () => {
  // Each SQL statement run through `exec` fails as SQLite does when it finds the database locked,
  // whose error code is 5.
  vi.spyOn(DatabaseSync.prototype, 'exec').mockImplementation(() => {
    throw Object.assign(new Error('database is locked'), { errcode: 5 });
  });
  await startApplication();
  // Without a dialog the fallback leaves `message` undefined, and the assertion below fails
  // instead of the destructuring.
  const [, message] = shell.callsOf('dialogs.showErrorBox')[0] ?? [];
  expect(message).toMatch(/\(its drive can't lock files\)\. Change that, or name another folder/);
});

test('what a killed application has left beside its files is removed', async () => {
  const files = ['.config/containers/velkor-desktop/settings.json', '.kube/config'].map(name =>
    join(home, name),
  );
  const folders = files.map(dirname);
  for (const file of files) {
    mkdirSync(dirname(file), { recursive: true });
    // No process has this number.
    const unfinished = `${file}.velkor-tmp-4194305-0123abcd`;
    writeFileSync(unfinished, 'token');
    // Sets both times to the epoch, so the file can't pass for one that is being written just now.
    utimesSync(unfinished, 0, 0);
  }
  await startApplication();
  // Removal may end after the start does, hence the wait. The first folder then holds just the
  // settings file, and the second, whose leftover was its sole content, is empty.
  await vi.waitFor(() => expect(folders.map(folder => readdirSync(folder))).toEqual([['settings.json'], []]));
});

test('without a window it ends, and not with code 0; the next start says why', async () => {
  // Replaces the shell's method before the start, so that the very first window fails.
  shell.windows.create = () => {
    throw new Error('no *display*\nMuch output');
  };
  await startApplication();
  await vi.waitFor(() => expect(shell.app.exitCode).toBe(1));

  // A new shell with the same home is the next start: what it knows of the failure can only come
  // from the files. Its pages don't answer closing, since `beforeEach` listened on the earlier
  // shell.
  shell = new RecordingShell();
  await startApplication();
  // The notification has the first line of the message alone; what follows the line break is left
  // out.
  expect(shell.callsOf('createNotification')).toMatchObject([[{ body: 'no *display*' }]]);
});

test('a page that crashes comes back, and what is logged meanwhile doesn’t multiply', async () => {
  await startApplication();
  const page = shell.windows.getAllWindows()[0]?.webContents;
  const loaded = vi.fn();
  // Added after the first load has ended, so the one expected call is the reload after the crash.
  page?.on('did-finish-load', loaded);
  // Spied on after the start, when the application has already put its own functions into the
  // console. The spy thus sees what passes through the redirection.
  const report = vi.spyOn(console, 'error');
  page?.crash();
  console.log('meanwhile');
  await vi.waitFor(() => expect(loaded).toHaveBeenCalledOnce());
  // Leaves room for a few reports of the crash itself. If the redirected output were logged again
  // and again, the count would go far beyond that.
  expect(report.mock.calls.length).toBeLessThan(5);
});

test.each([
  { times: 1, exitCode: undefined },
  { times: 100, exitCode: 1 },
])('a page that crashes $times times while it loads: $exitCode', async ({ times, exitCode }) => {
  let crashes = 0;
  // Registered before the start, to catch the first page while it loads.
  shell.app.on('web-contents-created', (_event, page) => {
    page.on('dom-ready', () => {
      // Compares first and counts afterwards. With `times` 1 the first load crashes (0 < 1) and
      // the second doesn't (1 < 1 is false), so the application lives on. With 100 it gives up on
      // the page and ends with code 1.
      if (crashes++ < times && page instanceof FakePage) page.crash();
    });
  });
  await startApplication();
  await vi.waitFor(() => expect(shell.app.exitCode).toBe(exitCode));
});

test('a second start ends with code 0 and opens nothing', async () => {
  // The shell now answers that another instance holds the lock.
  shell.instanceLock.isOnlyInstance = false;
  await startApplication();
  // No wait is needed: the exit code is there when the start resolves.
  expect(shell.app.exitCode).toBe(0);
  expect(shell.windows.getAllWindows()).toEqual([]);
});

test('a second start brings the first window to the front', async () => {
  await startApplication();
  const [window] = shell.windows.getAllWindows();
  // Minimized and hidden as well, because undoing just one of them would still leave the window
  // out of sight.
  window?.minimize();
  window?.hide();
  shell.instanceLock.emit('second-instance', {});
  expect([window?.isMinimized(), window?.isVisible()]).toEqual([false, true]);
});

test.each<[way: string, restore: () => void]>([
  ['a second start', () => shell.instanceLock.emit('second-instance', {})],
  ['a click on the Dock', () => shell.app.emit('activate', {}, false)],
])(
  'on a Mac, %s brings a closed window back, and its icon into the Dock unless it is there',
  async (_way, restore) => {
    await startApplication({ platform: 'darwin' });
    const [window] = shell.windows.getAllWindows();
    window?.close();
    expect(shell.app.dock.isVisible()).toBe(false);
    // The first round starts from a closed window, which has taken the icon out of the Dock. The
    // second starts from one that was merely hidden, with the icon still there, so `dock.show`
    // must be called once in all.
    for (let i = 0; i < 2; i++) {
      restore();
      await vi.waitFor(() => expect(window?.isVisible()).toBe(true));
      window?.hide();
    }
    expect(shell.callsOf('app.dock.show')).toHaveLength(1);
  },
);

test('on a Mac, a window leaves full screen before it hides, and stays if the Dock is clicked meanwhile', async () => {
  await startApplication({ platform: 'darwin' });
  const [window] = shell.windows.getAllWindows();
  if (!window) throw new Error('There is no window');
  // The shell reports the change of full screen later, as an event, so listening after the call is
  // early enough.
  const change = async (isFullScreen: boolean) => {
    window.setFullScreen(isFullScreen);
    await once(window, isFullScreen ? 'enter-full-screen' : 'leave-full-screen');
  };
  await change(true);
  window.close();
  // A second close while the window is still leaving full screen must not hide it early.
  window.close();
  expect(window.isVisible()).toBe(true);
  // The click comes between the close and the end of full screen, and takes back the hiding that
  // was due.
  shell.app.emit('activate', {}, true);
  await once(window, 'leave-full-screen');
  expect(window.isVisible()).toBe(true);

  // The same once more without a click: now the window hides, and the Dock icon goes with it. This
  // also shows that the earlier click has no lasting effect.
  await change(true);
  window.close();
  await once(window, 'leave-full-screen');
  expect([window.isVisible(), shell.app.dock.isVisible()]).toEqual([false, false]);
});

test('a click on the Dock opens no window while the application ends', async () => {
  await startApplication({ platform: 'darwin' });
  const [window] = shell.windows.getAllWindows();
  // Sends the click at the moment when the window is gone but the application hasn't ended, which
  // is when a new window might be opened.
  window?.once('closed', () => shell.app.emit('activate', {}, false));
  shell.app.quit();
  await vi.waitFor(() => expect(shell.app.exitCode).toBe(0));
  // The one call is that of the start.
  expect(shell.callsOf('windows.create')).toHaveLength(1);
});

test('on Windows it is in the Start menu, and follows the link that starts it, or starts it once more', async () => {
  // This link has no slashes after the scheme and the later one has two; both forms have to lead
  // to the extension's id.
  const link = 'velkor-desktop:extension/acme.first';
  await startApplication({ platform: 'win32', executable: 'C:\\velkor.exe' }, '--', link);
  const [registration] = shell.callsOf('app.setAsDefaultProtocolClient');
  // The arguments registered with the system end in `--`, so a link that it appends comes after
  // that mark, as in the two `argv` of this test.
  expect(registration).toEqual(['velkor-desktop', 'C:\\velkor.exe', ['/opt/test', '--']]);
  expect(shell.callsOf('createStartMenuEntry')).toEqual([[product.appId]]);
  const start = { argv: ['--', 'velkor-desktop://extension/acme.tool'] };
  shell.instanceLock.emit('second-instance', start);
  const page = shell.windows.getAllWindows()[0]?.webContents;
  const channel = 'velkor-desktop-protocol:install-extension';
  // The page hears of both in the order in which they came: the link of the first start, then that
  // of the second.
  await vi.waitFor(() =>
    expect(page?.sent.filter(([name]) => name === channel)).toEqual([
      [channel, 'acme.first'],
      [channel, 'acme.tool'],
    ]),
  );
});

test('an application that is asked to quit while it starts doesn’t go on to start extensions', async () => {
  const folder = await writeExtension(
    join(home, 'sample'),
    { name: 'sample' },
    `exports.activate = () => require('node:fs').writeFileSync(__dirname + '/started', '');`,
  );
  // Registering an answer is used as a signal of how far the start has come. The original method
  // is kept and called with its own object as `this`, so registration works as before.
  const { handle } = shell.messages;
  const servicesAreComing = new Promise<void>(resolve => {
    shell.messages.handle = (channel, answer) => {
      // Resolves as soon as this channel is registered, which is after the start has begun and
      // before extensions run.
      if (channel.endsWith('getRegisteredFeatures')) resolve();
      handle.call(shell.messages, channel, answer);
    };
  });
  const started = startApplication({}, '--extension-folder', folder);
  await servicesAreComing;
  // Quits in the middle of the start, whose promise must still resolve below.
  shell.app.quit();
  await started;
  await vi.waitFor(() => expect(shell.app.exitCode).toBe(0));
  // The extension writes the file beside its own script, in `dist`. Its absence proves that
  // `activate` never ran.
  expect(existsSync(join(folder, 'dist', 'started'))).toBe(false);
});

test('a setting changed and a window moved just before quitting are saved', async () => {
  await startApplication();
  const [window] = shell.windows.getAllWindows();
  await request('configuration-registry:updateConfigurationValue', 'sample.late', 'kept');
  window?.setBounds({ x: 30, y: 40 });
  // The event is sent by hand, to tell the application of the new place.
  window?.emit('move');
  shell.app.quit();
  // A second request while the first is still saving must neither cut it short nor end the
  // application at once, as the next line checks.
  shell.app.quit();
  expect(shell.app.exitCode).toBeUndefined();
  await vi.waitFor(() => expect(shell.app.exitCode).toBe(0));
  // Only the position was given to `setBounds`; width and height are those that the window had
  // before.
  expect(settings()).toMatchObject({
    'sample.late': 'kept',
    'window.bounds': { x: 30, y: 40, width: 1050, height: 700 },
  });
});

test.each<[way: string, quit: () => void]>([
  ['the window is closed', () => shell.windows.getAllWindows()[0]?.close()],
  ['"Quit" is chosen, or a signal comes', () => shell.app.quit()],
  [
    'an update is installed',
    () => {
      // An updater announces itself and then closes the window. This close has to end the
      // application, with the same saving as any other way.
      shell.updateNotices.emit('before-quit-for-update');
      shell.windows.getAllWindows()[0]?.close();
    },
  ],
])('what is being typed is saved when %s', async (_way, quit) => {
  await startApplication();
  // Set after the start, so the value reaches the application through `answerClosing` alone, when
  // the page is told that it closes.
  typed = 'last';
  quit();
  await vi.waitFor(() => expect(shell.app.exitCode).toBe(0));
  expect(settings()).toMatchObject({ 'sample.typed': 'last' });
});

test('a page that doesn’t answer keeps nobody from quitting, nor from starting again', async () => {
  await startApplication();
  const [window] = shell.windows.getAllWindows();
  // Replaces the `send` that `answerClosing` had installed, so the question about closing gets no
  // answer.
  if (window) window.webContents.send = () => {};
  shell.app.quit();
  // Checked without waiting: the lock is given back as soon as quitting begins, so a new start
  // needn't wait for the silent page.
  expect(shell.callsOf('instanceLock.release')).toHaveLength(1);
  await vi.waitFor(() => expect(shell.app.exitCode).toBe(0));
});

test('what an extension changes while it stops is saved: services that write stop after it', async () => {
  const folder = await writeExtension(
    join(home, 'sample'),
    { name: 'sample' },
    `exports.deactivate = async () => {
      await new Promise(resolve => setTimeout(resolve, 50));
      const { configuration } = require('@velkor-desktop/api');
      configuration.getConfiguration('sample').update('end', 'kept');
    };`,
  );
  await startApplication({}, '--extension-folder', folder);
  // Reads the file inside the `will-quit` listener, the moment at which everything has to be on
  // disk. The listener is added before `quit`, so the event can't be missed. The extension changes
  // its setting 50 ms after it was told to stop, so a configuration service that stopped alongside
  // it would lose the value.
  const atTheEnd = new Promise(resolve => shell.app.once('will-quit', () => resolve(settings())));
  shell.app.quit();
  await expect(atTheEnd).resolves.toMatchObject({ 'sample.end': 'kept' });
});

test('closing the window quits where there is no tray icon to bring it back', async () => {
  // A shell without this method has no tray, so a closed window could not be brought back from
  // there.
  Object.assign(shell, { createTray: undefined });
  await startApplication({ platform: 'win32' });
  shell.windows.getAllWindows()[0]?.close();
  await vi.waitFor(() => expect(shell.app.exitCode).toBe(0));
});

test('the tray icon brings back the window that was closed, and goes with the application', async () => {
  await startApplication({ platform: 'darwin' });
  const [window] = shell.windows.getAllWindows();
  window?.close();
  expect([window?.isVisible(), shell.app.exitCode]).toEqual([false, undefined]);
  // The menu may be set more than once; the last one is what the user would see.
  const [menu] = shell.callsOf('tray.setContextMenu').at(-1) ?? [];
  if (!(menu instanceof MenuTree)) throw new Error('The tray icon has no menu');
  // The empty label is the line between the two entries.
  expect(menu.items.map(({ label }) => label)).toEqual(['Dashboard', '', 'Quit']);
  menu.items[0]?.click();
  expect(window?.isVisible()).toBe(true);
  shell.app.quit();
  // The tray icon has to be removed once, not again at a later step of quitting.
  await vi.waitFor(() => expect(shell.callsOf('tray.destroy')).toHaveLength(1));
});

test('the menu has an entry about the version, and the zoom that it sets is kept', async () => {
  await startApplication();
  const [window] = shell.windows.getAllWindows();
  const choose = (label: string) => {
    // Looks the menu up at each choice, since the application may have set another one meanwhile.
    const entries = shell.menus.getApplicationMenu()?.entries() ?? [];
    [...entries].find(entry => entry.label === label)?.click();
  };
  // Two steps in and one out leave a single step, from 0 to 0.1. The entries with `alt` are
  // further ones for the same actions.
  for (const label of ['Zoom In', 'Zoom In alt', 'Zoom Out alt']) choose(label);
  expect(window?.webContents.getZoomLevel()).toBe(0.1);
  choose('About');
  expect(shell.callsOf('app.showAboutPanel')).toHaveLength(1);
  shell.app.quit();
  await vi.waitFor(() => expect(settings()).toMatchObject({ 'preferences.zoomLevel': 0.1 }));
});

test('with --minimize the window stays hidden', async () => {
  await startApplication({}, '--minimized');
  expect(shell.windows.getAllWindows()[0]?.isVisible()).toBe(false);
});

test('no page but the main one gets an answer, and none leaves its place', async () => {
  await startApplication();
  const view = new FakePage();
  // Announces the page as the shell does with a new one, so the application applies its rules to
  // it. It belongs to no window of the application.
  shell.app.emit('web-contents-created', {}, view);
  // The refusal arrives as an `error` in a resolved answer, not as a rejection.
  await expect(shell.messages.invoke(view, 'extension-system:isReady')).resolves.toEqual({
    error: { name: 'Error', message: 'This page may not request extension-system:isReady' },
  });
  await expect(view.requestPermission('notifications')).resolves.toBe(false);
  expect(view.usePermission('idle-detection')).toBe(false);
  const navigation = { preventDefault: vi.fn() };
  view.url = 'http://a.webview.localhost/';
  view.emit('will-navigate', navigation, view.url);
  // Going to the address that the page already has, as a reload does, is allowed.
  expect(navigation.preventDefault).not.toHaveBeenCalled();
  view.emit('will-navigate', navigation, 'https://example.com/');
  expect(navigation.preventDefault).toHaveBeenCalled();
  // Foreign pages aren't opened outside without distinction: this address is missing from the
  // expected calls below, while the next one is among them.
  view.openWindow('https://example.com/');
  view.openWindow('https://github.com/sample/issues');
  // Its own address shows nothing outside, but at another port another program may answer.
  view.openWindow('http://a.webview.localhost/volumes');
  view.emit('will-navigate', navigation, 'http://a.webview.localhost/volumes');
  view.openWindow('http://a.webview.localhost:8080/');
  await vi.waitFor(() =>
    expect(shell.callsOf('openExternal')).toEqual([
      ['https://github.com/sample/issues'],
      ['http://a.webview.localhost:8080/'],
    ]),
  );
  // The two are `example.com` and `/volumes`. Even another path of its own address is refused when
  // the page itself asks for it, whereas the reload above didn't count.
  expect(navigation.preventDefault).toHaveBeenCalledTimes(2);
});

test('a redirect leads a page to others of its site, but to no foreign one', async () => {
  await startApplication();
  const view = new FakePage();
  shell.app.emit('web-contents-created', {}, view);
  const redirect = { preventDefault: vi.fn() };
  // The last two arguments say whether the navigation stays within the document and whether it
  // concerns the main frame. The start of a navigation gives the site with which a later redirect
  // is compared.
  view.emit('did-start-navigation', {}, 'http://a.webview.localhost/ui', false, true);
  view.emit('will-redirect', redirect, 'http://a.webview.localhost/ui/', false, true);
  // Frames may show what they want to.
  view.emit('did-start-navigation', {}, 'https://example.com/', false, false);
  // Leads to a foreign site, but within a frame, so it is let through.
  view.emit('will-redirect', redirect, 'https://example.com/en', false, false);
  expect(redirect.preventDefault).not.toHaveBeenCalled();
  // The same address in the main frame is refused. The frame's navigation to `example.com` must
  // not have replaced the remembered site: otherwise this redirect would seem to stay within it
  // and pass.
  view.emit('will-redirect', redirect, 'https://example.com/en', false, true);
  expect(redirect.preventDefault).toHaveBeenCalled();
});
