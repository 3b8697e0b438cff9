/*
 * Runs the extension against the fake API and a real kubeconfig in a temporary folder. `start`
 * writes the file, activates the extension and returns helpers that fire file events, run commands
 * and read what the status bar and tray show. Updates read the file asynchronously, so the tests
 * wait with `eventually` until the display matches.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { kubernetes, window } from '@velkor-desktop/api/testing/module';
import { Uri } from '@velkor-desktop/core-api/uri';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, onTestFinished, test } from 'vitest';
import { activate } from './extension.ts';

/**
 * The comments and the quotes around 'b' are there to show that a switch keeps them.
 */
const TWO = `# mine
contexts:
- {name: a, context: {cluster: one}}
- {name: b, context: {cluster: one}}
current-context: 'b' # for now
`;

/** Starts the extension with a kubeconfig of this text. */
async function start(text: string) {
  const folder = await mkdtemp(join(tmpdir(), 'kube-context-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const file = join(folder, 'config');
  await writeFile(file, text);
  const fake = startFakeApi();
  const location = Uri.file(file);
  // Has to come before `activate`: the first test sees the contexts without any event being fired.
  await kubernetes.setKubeconfig(location);
  activate(fake.context);
  // Tests change the file first and then report it with this.
  const tell = (type: 'CREATE' | 'UPDATE' | 'DELETE') =>
    fake.fire('kubernetes.onDidUpdateKubeconfig', { type, location });
  const run = (command: string, ...args: never[]) => fake.commands.get(command)?.(...args);
  /** What the status bar says, and the entries of the tray with a mark at the chosen one. */
  const shown = () => ({
    text: fake.statusBarItems.filter(({ isVisible }) => isVisible).map(item => item.text),
    tray: fake.trayItems.flatMap(({ submenu = [] }) =>
      submenu.map(
        ({ label, checked, enabled }) => `${label}${checked ? ' *' : ''}${enabled === false ? ' -' : ''}`,
      ),
    ),
  });
  return { fake, file, tell, run, shown };
}

test('a click in the tray switches, and leaves all else in the file as it is', async () => {
  const { file, tell, run, shown } = await start(TWO);
  await eventually(() => expect(shown()).toEqual({ text: ['b'], tray: ['Context -', 'a', 'b *'] }));
  await run('kubecontext.switch', 'a' as never);
  // Compares the whole text, so a lost comment or changed quote would fail too.
  expect(await readFile(file, 'utf-8')).toBe(TWO.replace("'b'", "'a'"));
  tell('UPDATE');
  await eventually(() => expect(shown()).toEqual({ text: ['a'], tray: ['Context -', 'a *', 'b'] }));
});

test('a long name is whole where its beginning is that of another one', async () => {
  // Both share their first 20 characters, `arn:aws:eks:eu-west-`, so shortened they would look the
  // same.
  const names = ['arn:aws:eks:eu-west-1:1:cluster/test', 'arn:aws:eks:eu-west-1:1:cluster/live'];
  const { file, tell, shown } = await start(TWO);
  await writeFile(
    file,
    `contexts: [{name: "${names[0]}"}, {name: "${names[1]}"}]\ncurrent-context: "${names[1]}"`,
  );
  tell('UPDATE');
  await eventually(() => expect(shown().text).toEqual([names[1]]));
});

test('without a name the user chooses from the list, or changes nothing', async () => {
  const { file, run, shown } = await start(TWO);
  await eventually(() => expect(shown().text).toEqual(['b']));
  const offered: unknown[] = [];
  let answer: string | undefined;
  Object.assign(window, {
    showQuickPick: async (items: { label: string }[]) => {
      offered.push(items);
      if (answer === 'no match') throw new Error('no item');
      return items.find(({ label }) => label === answer);
    },
  });
  // `answer` is still undefined here, so the list returns no entry, as if the user had closed it.
  await run('kubecontext.switch');
  // Now the list throws 'no item' instead, which has to count as no choice and not as a failure.
  answer = 'no match';
  await run('kubecontext.quickpick');
  expect(await readFile(file, 'utf-8')).toBe(TWO);
  answer = 'a';
  await run('kubecontext.quickpick');
  expect(await readFile(file, 'utf-8')).toContain("current-context: 'a' # for now");
  // `toEqual` ignores keys that are undefined, so the missing description of 'a' needs no mention.
  expect(offered[0]).toEqual([
    { label: 'a', picked: false },
    { label: 'b', picked: true, description: 'Current Context' },
  ]);
});

test('follows the file: gone, back, empty, and broken for a while', async () => {
  // The YAML is cut off, so nothing can be shown until a readable version arrives.
  const { fake, file, tell, run, shown } = await start('contexts: [');
  expect(shown()).toEqual({ text: [], tray: [] });
  // 21 characters, one more than fits: the last hyphen gives way to the three dots. The name isn't
  // among the contexts, yet it is shown as the current one.
  await writeFile(file, TWO.replace("'b'", 'a-name-of-21-letters-'));
  tell('UPDATE');
  await eventually(() => expect(shown().text).toEqual(['a-name-of-21-letters...']));

  tell('DELETE');
  // Needs no `eventually`: removal reads no file and takes effect at once.
  expect(shown()).toEqual({ text: [], tray: [] });
  Object.assign(window, { showErrorMessage: async () => undefined });
  await run('kubecontext.switch', 'a' as never);
  expect(fake.callsOf('window.showErrorMessage')).toEqual([['No kubeconfig file found']]);

  // An empty file, unlike a missing one, is a kubeconfig without contexts: the status bar says so
  // and the tray has no entry.
  await writeFile(file, '');
  tell('CREATE');
  await eventually(() => expect(shown()).toEqual({ text: ['No context'], tray: [] }));
});
