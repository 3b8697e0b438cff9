/*
 * Tests the screen that imports containers from archives as images. The chosen files come from a
 * faked dialog, the names already taken from the store of images. The tests look at the names the
 * screen suggests, at when the import may start and at what stays on the list after a failure.
 */
import '../testing/fakePage.ts';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import { sampleImage } from '../testing/sampleImage.ts';
import ImportContainersScreen from './ImportContainersScreen.svelte';
import { imagesInfos } from './imagesInfos.ts';

test('the name of another image is not taken from it', async () => {
  providerInfos.set([providerInfo({ containerConnections: [containerConnectionInfo({ name: 'a' })] })]);
  // The second image belongs to "docker.b", not to the one connection "a", so its names block
  // nothing here.
  imagesInfos.set([sampleImage({ RepoTags: ['redis:latest'] }), sampleImage({ engineId: 'docker.b' })]);
  page.answer({
    getConfigurationValue: async () => undefined,
    openDialog: async () => ['/home/me/redis.tar'],
  });
  const screen = await render(ImportContainersScreen);
  await screen.getByText('Add images to import').click();
  const start = screen.getByRole('button', { name: 'Import containers' });
  // The name suggested for redis.tar is "redis", which means the existing "redis:latest".
  await expect.element(start).toBeDisabled();
  const name = screen.getByLabelText('container importing name');
  await expect.element(name).toHaveAccessibleDescription(/^The name "redis" already exists/);
  await name.fill('web:1');
  await expect.element(start).toBeEnabled();

  page.answer({ openDialog: async () => ['/home/me/web.tar'] });
  await screen.getByText('Add images to import').click();
  // The long form of "web:1", which the first row already asks for: two rows can not have the same
  // name either.
  await screen.getByLabelText('container importing name').last().fill('docker.io/library/web:1');
  await expect.element(start).toBeDisabled();
});

test('after a failure, what was imported is off the list, and the rest can be tried again', async () => {
  providerInfos.set([providerInfo({ containerConnections: [containerConnectionInfo({ name: 'a' })] })]);
  imagesInfos.set([]);
  page.answer({
    getConfigurationValue: async () => undefined,
    openDialog: async () => ['/one.tar', '/broken.tar', '/two.tar'],
    importContainer: async ({ imageTag }) => {
      if (imageTag === 'broken') throw new Error('no archive');
      // What was imported becomes an existing image. A row that stayed on the list would then find
      // its own name taken and keep the button disabled.
      imagesInfos.update(images => [
        ...images,
        sampleImage({ Id: imageTag, RepoTags: [`${imageTag}:latest`] }),
      ]);
    },
  });
  const screen = await render(ImportContainersScreen);
  await screen.getByText('Add images to import').click();
  const start = screen.getByRole('button', { name: 'Import containers' });
  await start.click();
  await expect.element(screen.getByText('Error while importing /broken.tar: no archive')).toBeVisible();
  // The locator must find a single field, so both other files are gone, including the one that
  // came after the failure.
  await expect.element(screen.getByLabelText('container importing name')).toHaveValue('broken');
  await expect.element(start).toBeEnabled();
});
