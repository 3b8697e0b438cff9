/*
 * Checks which kind of target the form wants as images are removed, and what it then passes to
 * `saveImages`. The fake file dialog accepts whatever name it is offered, so the resulting path
 * reveals the form's proposal.
 */
import '../../testing/fakePage.ts';
import { expect, test } from 'vitest';
import { page } from '../../testing/fakePage.ts';
import { ImageUtils } from '../ImageUtils.ts';
import { SaveImagesForm } from './SaveImagesForm.svelte.ts';

const utils = new ImageUtils();
const images = (engineId: string, ...RepoTags: string[]) =>
  utils.getImagesInfoUI(
    {
      ...{ engineId, engineName: engineId, engineType: 'docker', RepoTags },
      ...{ Id: 'sha256:0123456789abcdef', Digest: '', Created: 1, Size: 1, isManifest: false },
    },
    [],
  );

test('images of several engines need a folder, and those of one a file', async () => {
  const saved: unknown[] = [];
  page.answer({
    openDialog: async () => ['/folder'],
    // The answer has the fields of a serialized `Uri`, from which `Uri.revive` restores `fsPath`.
    saveDialog: async options => ({
      ...{ _scheme: 'file', _authority: '', _query: '', _fragment: '' },
      _path: `/${options?.defaultUri?.fsPath}`,
    }),
    saveImages: async options => void saved.push(options),
  });
  const form = new SaveImagesForm([...images('a', 'localhost:5000/team/web:1', 'db:2'), ...images('b')]);
  // `remove` compares by identity, so the image is taken from the form's own list. The first call
  // removes `db:2`, the second the image of engine `b`.
  const removeSecond = (): void => {
    for (const image of form.images.slice(1, 2)) form.remove(image);
  };
  await form.chooseTarget();
  expect(form.target).toBe('/folder');
  removeSecond();
  expect(form.target).toBe('/folder');
  await form.save();
  removeSecond();
  // One engine is left, so a file is needed and the folder chosen earlier no longer counts.
  expect(form.target).toBe('');
  await form.chooseTarget();
  await form.save();
  const web = { id: 'localhost:5000/team/web:1', engineId: 'a' };
  // The second target is `/images.tar` although one image remains: `singleImage` is settled when
  // the form is created, and it was opened with three.
  expect(saved).toEqual([
    { images: [web, { id: '0123456789ab', engineId: 'b' }], outputTarget: '/folder' },
    { images: [web], outputTarget: '/images.tar' },
  ]);

  for (const [tags, path] of [
    [['localhost:5000/team/web:1'], '/web.tar'],
    // Windows has no file names with `<` and `>`.
    [[], '/0123456789ab.tar'],
  ] as const) {
    const single = new SaveImagesForm(images('a', ...tags));
    await single.chooseTarget();
    expect(single.target).toBe(path);
  }
});
