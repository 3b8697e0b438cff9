/*
 * Checks how resource entries name their destinations where plain names would collide. The stores
 * are filled directly, then the names are read from freshly created entries.
 */
import '../../../testing/fakePage.ts';
import { expect, test } from 'vitest';
import { ContainerUtils } from '../../../containers/ContainerUtils.ts';
import { containersInfos } from '../../../containers/containersInfos.ts';
import { imagesInfos } from '../../../images/imagesInfos.ts';
import { providerInfos } from '../../../stores/providerInfos.ts';
import { containerConnectionInfo, providerInfo } from '../../../testing/providerRecords.ts';
import { sampleContainer } from '../../../testing/sampleContainer.ts';
import { sampleImage } from '../../../testing/sampleImage.ts';
import { createResourceEntries } from './resourceEntries.ts';

test('what has the same name on two engines is offered with its engine, an image without a name with its id', () => {
  const names = ['alpha', 'beta'];
  providerInfos.set([
    providerInfo({
      id: 'docker',
      containerConnections: names.map(name => containerConnectionInfo({ name, displayName: name })),
    }),
  ]);
  // Both containers are alike except for the engine id, `docker.alpha` or `docker.beta`, which
  // joins the provider's id and the connection's name. Only the engine can tell them apart in the
  // list.
  const utils = new ContainerUtils();
  containersInfos.set(
    names.map(name => utils.getContainerInfoUI(sampleContainer({ engineId: `docker.${name}` }))),
  );
  const containers = createResourceEntries().find(({ name }) => name === 'Containers');
  expect(containers?.destinations.map(({ name }) => name)).toEqual([
    'Container: web on alpha',
    'Container: web on beta',
    'Containers (2)',
  ]);

  // What several builds have left without a name isn't all called the same.
  const unnamed = [null, ['<none>:<none>']].map((RepoTags, index) =>
    sampleImage({ Id: `sha256:${index}`, RepoTags }),
  );
  // No tags at all and the engines' placeholder both lead to the id: `sha256:0` loses its prefix
  // and becomes `Image: 0`.
  imagesInfos.set(unnamed);
  const images = createResourceEntries().find(({ name }) => name === 'Images');
  expect(images?.destinations.map(({ name }) => name)).toEqual(['Image: 0', 'Image: 1', 'Images (2)']);
});
