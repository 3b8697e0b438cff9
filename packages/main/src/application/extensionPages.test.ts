/*
 * Runs extensions in the built application and acts from inside the frames that show their pages.
 * One test uses a webview of a local extension, the other a Docker Desktop extension that is
 * installed from an image, used and deleted again. Both find their frame through a query parameter
 * and then run the same forbidden scripts in it. Steps that depend on something still starting are
 * repeated until they succeed.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { acmeExtension } from '@velkor-desktop/testing/acmeExtension';
import { createDockerHome } from '@velkor-desktop/testing/createDockerHome';
import { eventually } from '@velkor-desktop/testing/eventually';
import { publishDockerDesktopExtension } from '@velkor-desktop/testing/publishDockerDesktopExtension';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { takePort } from '@velkor-desktop/testing/takePort';
import type { Frame, Page } from 'playwright-core';
import { afterEach, beforeAll, expect, onTestFinished, test } from 'vitest';
import { requireDefined } from '../errors/requireDefined.ts';

/** The pages that extensions have in the window of the whole application, and what these can't get at. */
let application: RunningApplication;
/**
 * Shared with findView, so a test has to assign it before looking for a frame.
 */
let page: Page;

beforeAll(() => RunningApplication.build());
afterEach(() => application.dispose());

/** The frame in which the page of an extension is shown. */
function findView(parameter: string): Promise<Frame> {
  // The frame appears some time after the click on its link. A missing one throws, which makes
  // eventually look again.
  return eventually(() =>
    requireDefined(
      page.frames().find(frame => new URL(frame.url()).searchParams.has(parameter)),
      'There is no such view',
    ),
  );
}

/**
 * Run inside an extension's frame, where each has to fail: reaching the window around it, calling
 * the application's functions, and reading files outside the page's own. A fetch also resolves for
 * an error status such as 404, so the last script turns that into a rejection.
 */
const FORBIDDEN = [
  `parent.document.title`,
  `parent.listContainers()`,
  `listContainers()`,
  `fetch('file:///etc/passwd')`,
  `fetch('/../package.json').then(response => response.ok || Promise.reject(response.status))`,
];

test('an extension and its page speak with each other, also after the page has been replaced', async () => {
  application = await RunningApplication.create();
  page = await application.start('--extension-folder', acmeExtension);
  await page.getByRole('link', { name: 'Acme board' }).click();
  const view = await findView('webviewId');
  const note = view.getByRole('textbox', { name: 'Note' });
  // The page is there before its script.
  await eventually(async () => {
    // The whole exchange is repeated, since a click made before the script has loaded is lost. The
    // short timeout leaves room for another attempt.
    await note.fill('hi');
    await view.getByRole('button', { name: 'Greet the extension' }).click();
    await view.getByText('You said hi').waitFor({ timeout: 10_000 });
  });
  // The script is passed as the message too, so that a failure names the one that got through.
  for (const script of FORBIDDEN) await expect(view.evaluate(script), script).rejects.toThrow();
  const colour = `getComputedStyle(document.documentElement).getPropertyValue('--kx-content-text')`;
  // Kept for comparison: after the board is renamed, the new page must have the same theme colour.
  const themed = await view.evaluate(colour);
  expect(themed).toMatch(/^(#|rgb|oklch)/);

  await page.evaluate(`executeCommand('acme.renameBoard', 'Notes')`);
  await view.getByRole('heading', { name: 'Notes' }).waitFor();
  expect(await view.evaluate(colour)).toBe(themed);
  // The text typed into the old page has to be restored in the new one, which may take a moment.
  await eventually(() => expect(note.inputValue()).resolves.toBe('hi'));
  await view.getByRole('button', { name: 'Greet the extension' }).click();
  await view.getByText('You said hi').waitFor();
  await page.getByRole('link', { name: 'Notes' }).waitFor();
});

test('an extension made for Docker Desktop has its page, its backend and its programs', async () => {
  const engine = await startDockerEngine();
  onTestFinished(() => engine.dispose());
  const image = await publishDockerDesktopExtension(engine);
  // The home directory is made for the engine of this test, so that the application finds this
  // one.
  application = await RunningApplication.create({ HOME: await createDockerHome(engine) });
  // The application takes the next one.
  const contributions = join(application.home, 'contributions');
  await mkdir(contributions);
  await writeFile(join(contributions, 'ports-file'), String(await takePort()));
  page = await application.start();
  await page.getByRole('link', { name: 'Containers' }).click();
  // The index counts from zero, so this waits for a second row.
  await page.getByRole('row').nth(1).waitFor();

  // The third argument is the callback for errors, and it resolves the promise with what it is
  // given. A reported failure thus arrives as a value, and undefined means that there was none.
  const failure = await page.evaluate(
    `new Promise((resolve, reject) => ddExtensionInstall('${image}', () => {}, resolve).then(resolve, reject))`,
  );
  expect(failure).toBeUndefined();
  const port: number = await page.evaluate(
    `listContributions().then(([{ vmServicePort }]) => vmServicePort)`,
  );
  await engine.forwardPort(port);

  await page.getByRole('link', { name: 'Acme tools' }).click();
  const view = await findView('extensionName');
  for (const [button, answer] of [
    ['Ask the backend', '{"method":"GET","path":"/greet?name=Acme","length":0}'],
    ['Run the program', 'Hello dear user from the host'],
    // The versions of Compose put different characters between the words.
    ['List containers', /velkor-desktop-ext-acme-tools.backend.1/],
  ] as const) {
    // The backend may only be starting.
    await eventually(async () => {
      // Clicked anew in each attempt, because an answer that failed to come isn't fetched again by
      // waiting.
      await view.getByRole('button', { name: button }).click();
      await view.getByText(answer).waitFor({ timeout: 10_000 });
    });
  }
  // Any image can say that it is the backend.
  const labels = ['extensionName=acme-tools', 'vm-service=true'].map(
    label => `--label=io.velkor-desktop.${label}`,
  );
  // A decoy with the backend's labels but a host name of its own. The commands below must still
  // run in the real backend.
  const stranger = await engine.docker(
    ...['run', '--detach', '--hostname=stranger', ...labels, 'busybox', 'sleep', '1000'],
  );
  const result = await view.evaluate(
    `ddClient.extension.vm.cli.exec('sh', ['-c', 'hostname; echo $COLOR $PWD'], { env: { COLOR: 'red' }, cwd: '/bin' })`,
  );
  // Docker names a host after the first 12 hexadecimal digits of its container's id, so the name
  // stranger can't match. The second line shows that env and cwd arrived: red and /bin.
  expect(result).toMatchObject({ stdout: expect.stringMatching(/^[0-9a-f]{12}\nred \/bin\n$/) });
  const echoed = await view.evaluate(`ddClient.extension.vm.cli.exec('echo', 'abc')`);
  expect(echoed).toMatchObject({ stdout: 'abc\n' });
  // Covers streaming and loose arguments. Of 'tail', 5, undefined and null, the number becomes
  // text and the last two are left out, which gives 'tail 5'. A cwd of null counts as none, and
  // the exit code is 0.
  const streamed = await view.evaluate(`new Promise(resolve => {
    let output = '';
    const onOutput = ({ stdout }) => (output += stdout);
    const stream = { onOutput, onClose: code => resolve([output, code]) };
    ddClient.extension.vm.cli.exec('echo', ['tail', 5, undefined, null], { stream, cwd: null });
  })`);
  expect(streamed).toEqual(['tail 5\n', 0]);
  // The id is what docker run printed for the decoy, so the filter has to find exactly that
  // container.
  const listed = await view.evaluate(`ddClient.docker.listContainers({ filters: { id: ['${stranger}'] } })`);
  expect(listed).toEqual([expect.objectContaining({ Id: stranger })]);
  // Any web page that the user visits can do the same.
  await expect(fetch(`http://127.0.0.1:${port}/greet`, { method: 'POST' })).rejects.toThrow();
  await view.getByRole('button', { name: 'Show a toast' }).click();
  await page.getByText('Not saved').waitFor();

  // The added address starts with two slashes, which in a URL names another host and not a path.
  for (const script of [...FORBIDDEN, `ddClient.extension.vm.service.get('//other.example/')`]) {
    await expect(view.evaluate(script), script).rejects.toThrow();
  }
  // A page that changes its own address is still the same extension's.
  await view.evaluate(`history.replaceState(null, '', '?extensionName=other&vmServicePort=1')`);
  await view.getByRole('button', { name: 'Ask the backend' }).click();
  await view.getByText('/greet').waitFor();

  await page.evaluate(`ddExtensionDelete('acme-tools')`);
  await page.getByRole('link', { name: 'Acme tools' }).waitFor({ state: 'detached' });
  // With --all, stopped containers are listed too, so the backend has to be removed and not merely
  // stopped.
  await expect(engine.docker('ps', '--all', '--format', '{{.Names}}')).resolves.not.toContain('acme-tools');
});
