/*
 * Starts and ends the real application in many ways and checks its exit code, what it printed and
 * what it kept. The tests share one variable for the running instance, which is disposed of after
 * each test, so a test that needs a second instance at the same time has to dispose of that one
 * itself. Passing the home of an earlier instance to a new one is how a test looks at what
 * outlasts an end. Extensions written on the spot make the application slow, busy or inquisitive
 * where a test needs it.
 */
import { once } from 'node:events';
import { access, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { findMainBrowser } from '@velkor-desktop/shell/testing/browserProcesses';
import { startCluster } from '@velkor-desktop/testing/cluster/startCluster';
import { writeKubeconfig } from '@velkor-desktop/testing/cluster/writeKubeconfig';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { writeExtension } from '@velkor-desktop/testing/writeExtension';
import type { Page } from 'playwright-core';
import { afterEach, beforeAll, expect, onTestFinished, test } from 'vitest';

/** The whole application, as a user starts and ends it. */
let application: RunningApplication;

beforeAll(() => RunningApplication.build());
afterEach(() => application.dispose());

test('opens its window, loads it anew when asked to, keeps a late setting, and ends with code 0', async () => {
  application = await RunningApplication.create();
  const page = await application.start();
  await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).waitFor();
  await application.printed('PluginSystem: initialization done.');
  expect(application.output).toContain('System ready. Loading extensions...');

  // Listening begins before the reload is asked for, or the event could be missed.
  const reloaded = page.waitForEvent('load');
  application.tell('reload');
  await reloaded;
  await page.evaluate(`updateConfigurationValue('sample.late', 'kept')`);
  // With `void` the expression has no result, so the call doesn't wait for a promise from a page
  // that is closing.
  await page.evaluate('void windowClose()');
  await expect(application.ended()).resolves.toBe(0);
  await expect(application.readSettings()).resolves.toMatchObject({ 'sample.late': 'kept' });
});

/**
 * The last two use the shared variable when they are called, not when the list is made, so they
 * reach the instance of the current round.
 */
const waysToQuit: [way: string, quit: (page: Page) => unknown][] = [
  ['the title bar', page => page.evaluate('void windowClose()')],
  ['the window manager', page => page.close({ runBeforeUnload: true })],
  // The page can be gone before the key is released.
  ['the menu', page => page.keyboard.press('Control+Q').catch(() => {})],
  ['a signal', () => application.signal('SIGTERM')],
  ['the end of the script that has started it', () => application.disconnect()],
];

test('a setting that is being changed is kept, however the application is quit', async () => {
  // This instance is never started; it only provides the home that all rounds share.
  application = await RunningApplication.create();
  // Each round expects the size that the round before has left: the first finds 10 and types 11,
  // the second finds 11 and types 12, and the fifth leaves 15. So a value must be both written at
  // the end and read at the next start.
  let size = 10;
  for (const [way, quit] of waysToQuit) {
    application = await RunningApplication.create({}, application.home);
    const page = await application.start();
    await page.getByRole('link', { name: 'Settings' }).click();
    await page.getByRole('link', { name: 'Preferences' }).click();
    const field = page.getByRole('textbox', { name: 'Editor font size' });
    // Waits for the stored value to be shown, as filling the field earlier could be overwritten by
    // it.
    await expect.poll(() => field.inputValue()).toBe(String(size));
    await field.fill(String(++size));
    // Follows the typing at once, without waiting for any sign that the value was saved.
    await quit(page);
    await expect(application.ended()).resolves.toBe(0);
    await expect(application.readSettings(), way).resolves.toHaveProperty(
      ['editor.integrated.fontSize'],
      size,
    );
  }
});

test('where it can’t write its data, its window says so', async () => {
  // Nothing can be created below /proc, whatever rights the user of the test has.
  application = await RunningApplication.create({}, '/proc/read-only');
  await application.start();
  await application.printed('Velkor Desktop did not start: It keeps its data in /proc/read-only');
  // The window stays open to show its message, so the process has to be told to end. Its code is
  // still 1, as the start had failed.
  application.signal('SIGTERM');
  await expect(application.ended()).resolves.toBe(1);
});

test('after a reload, and when its browser has failed, the window shows the YAML that was being typed; after another failure, the dashboard', async () => {
  const cluster = await startCluster();
  // Registered right after the start, so that the cluster is also removed when a later step fails.
  onTestFinished(() => cluster.dispose());
  const HOME = await createTemporaryFolder();
  await mkdir(join(HOME, '.kube'));
  await writeKubeconfig(join(HOME, '.kube', 'config'), { demo: { cluster } });
  application = await RunningApplication.create({ HOME });
  let page = await application.start();
  await page.getByRole('link', { name: 'Kubernetes' }).click();
  await page.getByRole('link', { name: 'Nodes' }).click();
  await page.getByRole('button', { name: 'node-1' }).click();
  await page.getByRole('link', { name: 'Kube', exact: true }).click();
  // Puts the cursor at the end of the text, so that the typed words don't land inside the YAML
  // that is there.
  await page.getByRole('textbox', { name: 'Code' }).press('Control+End');
  await page.keyboard.type('# mine');
  await page.reload();
  await page.getByText('# mine').waitFor();

  const killBrowser = async (): Promise<void> => {
    process.kill(findMainBrowser(application.home) ?? 0, 'SIGKILL');
    // The old page has to be gone first; then `page` is replaced, because locators of the old one
    // lead nowhere after its browser has ended.
    await page.waitForEvent('close');
    page = await application.openedPage();
  };
  await killBrowser();
  await page.getByText('# mine').waitFor();
  // What is shown may be why it fails.
  await killBrowser();
  await page.getByRole('heading', { name: 'Dashboard' }).waitFor();
});

test('a browser that fails is started again; when it goes on failing, the next start says why the last one ended', async () => {
  application = await RunningApplication.create();
  const page = await application.start();
  await page.getByRole('navigation').getByRole('link', { name: 'Containers' }).waitFor();
  let hasEnded = false;
  // One promise serves both the loop, by way of the flag, and the check of the exit code after it.
  const ended = application.ended().finally(() => {
    hasEnded = true;
  });
  while (!hasEnded) {
    const pid = findMainBrowser(application.home);
    // Between the end of one browser and the start of the next there may be none to find; that
    // round only waits.
    if (pid) process.kill(pid, 'SIGKILL');
    await sleep(100);
  }
  await expect(ended).resolves.toBe(1);
  // Exactly three new attempts are made before the application gives up and ends with code 1.
  expect(application.output.match(/The page of the window is opened again/g)).toHaveLength(3);

  // The same home carries the reason over to this start.
  application = await RunningApplication.create({}, application.home);
  const nextPage = await application.start();
  // The text may be shown in more than one place, and waiting for a locator fails when it matches
  // several elements.
  await nextPage.getByText('failed several times in a row').first().waitFor();
});

test('a second start says so and ends with code 0', async () => {
  application = await RunningApplication.create();
  await application.start();
  const second = application.run();
  await once(second, 'exit');
  expect(second.exitCode).toBe(0);
  expect(application.output).toContain('An instance of Velkor Desktop is already running. Stopping');
});

test('started again while an extension is slow to stop, it says that it starts, then does', async () => {
  application = await RunningApplication.create();
  // The extension looks for this file every 20 ms and counts as stopped only once it is there. So
  // the test, not a timer, decides how long the first instance goes on ending.
  const mayStop = join(application.home, 'may-stop');
  const extension = await writeExtension(
    join(application.home, 'slow'),
    { name: 'slow' },
    `exports.deactivate = () => new Promise(resolve => setInterval(() => {
      if (require('node:fs').existsSync(${JSON.stringify(mayStop)})) resolve();
    }, 20));`,
  );
  const page = await application.start('--extension-folder', extension);
  await application.printed('PluginSystem: initialization done.');
  await page.evaluate('void windowClose()');

  // Kept apart from the shared variable, which still has to refer to the instance that is ending.
  const next = await RunningApplication.create({}, application.home);
  try {
    const nextPage = await next.start();
    await nextPage.getByRole('heading', { name: 'Initializing...' }).waitFor();
    await next.printed('still ending');
    // Written only after the new instance has said that it is waiting; earlier, the two might
    // never have met.
    await writeFile(mayStop, '');
    await expect(application.ended()).resolves.toBe(0);
    await nextPage.getByRole('navigation').getByRole('link', { name: 'Containers' }).waitFor();
  } finally {
    await next.dispose();
  }
});

test('a question that an extension asks while it starts reaches the user, and the answer the extension', async () => {
  application = await RunningApplication.create();
  const extension = await writeExtension(
    join(application.home, 'asks'),
    { name: 'asks' },
    `exports.activate = async () => {
      const { window } = require('@velkor-desktop/api');
      console.log('The answer is', await window.showInformationMessage('Is it on?', 'Yes', 'No'));
    };`,
  );
  const page = await application.start('--extension-folder', extension);
  // The activation of the extension is still waiting for this click, so the window has to be
  // usable before all extensions have started.
  await page.getByRole('dialog').getByRole('button', { name: 'Yes' }).click();
  await application.printed('The answer is Yes');
});

test('in Electron it runs once in all shells, and signals that come twice cut nothing off', async () => {
  application = await RunningApplication.create({ XDG_SESSION_TYPE: 'x11', WAYLAND_DISPLAY: undefined });
  // Stopping takes half a second and leaves the file `stopped` as its last step, which tells a
  // full stop from one that was cut off.
  const extension = await writeExtension(
    join(application.home, 'slow'),
    { name: 'slow' },
    `exports.activate = () => require('@velkor-desktop/api').commands.executeCommand('menu.help.about');
    exports.deactivate = () => new Promise(resolve => setTimeout(() => {
      require('node:fs').writeFileSync(require('node:path').join(__dirname, 'stopped'), '');
      resolve();
    }, 500));`,
  );
  application.runInElectron('--extension-folder', extension);
  await application.printed('PluginSystem: initialization done.');
  // Takes the JSON after the word from the line that starts with it. Without such a line, the
  // empty object makes the next check fail with a clear message instead of a parse error.
  const options = /^BrowserWindow (.*)$/m.exec(application.output)?.[1] ?? '{}';
  expect(JSON.parse(options)).toHaveProperty('frame', false);
  expect(application.output).toContain('The spell checker is off');
  expect(application.output).toContain('The about panel is open');

  const second = application.run();
  await once(second, 'exit');
  expect(second.exitCode).toBe(0);

  application.signal('SIGINT');
  // Comes 100 ms after the first signal, well within the 500 ms that the extension needs to stop.
  setTimeout(() => application.signal('SIGINT'), 100);
  await expect(application.ended()).resolves.toBe(0);
  // Rejects if the file is missing. It lies in `dist` because the extension writes it next to its
  // own script.
  await access(join(extension, 'dist', 'stopped'));
});

test('where it can’t even begin in Electron, it ends, so that a browser can show the window', async () => {
  const nowhere = '/proc/read-only';
  application = await RunningApplication.create({ TMPDIR: nowhere }, nowhere);
  application.runInElectron();
  // No signal is sent here, unlike in the test of the window that can't write its data: the
  // process has to end by itself.
  await expect(application.ended()).resolves.toBe(1);
});

test('an address isn’t given up while the application is busy', async () => {
  application = await RunningApplication.create();
  const extension = await writeExtension(
    join(application.home, 'busy'),
    { name: 'busy' },
    `const http = require('node:http');
    const addresses = [{ address: '127.0.0.1', family: 4 }, { address: '::1', family: 6 }];
    function lookup(_name, _options, answer) {
      answer(null, addresses);
      for (const begin = Date.now(); Date.now() < begin + 500; );
    }
    exports.activate = () => {
      const server = http.createServer((_request, response) => response.end()).listen(0, '127.0.0.1', () => {
        const request = http.get({ host: 'two.example', port: server.address().port, lookup });
        request.on('response', () => console.log('Reached')).on('error', error => console.log('Given up', error));
      });
    };`,
  );
  await application.start('--extension-folder', extension);
  await application.printed('Reached');
});
