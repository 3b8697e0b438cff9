import '../../../testing/fakePage.ts';
import { expect, test } from 'vitest';
import { ContainerUtils } from '../../../containers/ContainerUtils.ts';
import { containersInfos } from '../../../containers/containersInfos.ts';
import { providerInfos } from '../../../stores/providerInfos.ts';
import { containerConnectionInfo, providerInfo } from '../../../testing/providerRecords.ts';
import { sampleContainer } from '../../../testing/sampleContainer.ts';
import { createResourceEntries } from './resourceEntries.ts';

test('what has the same name on two engines is offered with its engine', () => {
  const names = ['alpha', 'beta'];
  providerInfos.set([
    providerInfo({
      id: 'docker',
      containerConnections: names.map(name => containerConnectionInfo({ name, displayName: name })),
    }),
  ]);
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
});
