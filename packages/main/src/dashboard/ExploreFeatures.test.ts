import { ContextValues } from '@velkor-desktop/core-api/context-values';
import { deserialize } from '@velkor-desktop/core-api/when-clause';
import { expect, test } from 'vitest';
import { createTestProviderRegistry } from '../testing/createTestProviderRegistry.ts';
import { ExploreFeatures } from './ExploreFeatures.ts';

test('offers what the user has not done yet, without the cards that were closed', async () => {
  const { registry, configurationRegistry } = await createTestProviderRegistry();
  const context = new ContextValues();
  // This array and `clusters` are handed over by reference, so changing them later changes what
  // the features see.
  const extensions = [{ id: 'acme.developed', removable: false }];
  const clusters = [{ contextName: 'kind', checking: false, reachable: true, offline: false }];
  const features = new ExploreFeatures(
    { containerListings: { listContainers: async () => [] } },
    { listExtensions: async () => extensions },
    configurationRegistry,
    registry,
    { getContextsHealths: () => clusters },
    context,
    { website: 'https://example.com' },
  );
  features.init();
  const offered = async (): Promise<string[]> => {
    const cards = await features.downloadFeaturesList();
    // A card counts as offered only if it is still to be shown and its when-clause holds in the
    // context.
    return cards.filter(({ when, show }) => show && deserialize(when)?.evaluate(context)).map(({ id }) => id);
  };
  // The one extension can't be removed, so it doesn't count as installed by the user. The
  // reachable cluster keeps the Kubernetes card away.
  expect(await offered()).toEqual(['install-extensions']);

  const provider = registry.createProvider('acme.x', 'X', { id: 'x', name: 'X', status: 'started' });
  provider.registerContainerProviderConnection({
    name: 'engine',
    type: 'docker',
    endpoint: { socketPath: '/nonexistent' },
    status: () => 'started',
  });
  // With no cluster, a removable extension and the setting turned on, the first card goes and
  // three others come.
  clusters.pop();
  extensions.push({ id: 'acme.installed', removable: true });
  await configurationRegistry.updateConfigurationValue('dockerCompatibility.enabled', true);
  expect(await offered()).toEqual(['start-a-container', 'explore-kubernetes', 'manage-docker']);

  // The cards are closed at the same time, one of them twice, and yet each id must be stored once
  // and none lost.
  await Promise.all(
    ['manage-docker', 'manage-docker', 'explore-kubernetes'].map(id => features.closeFeatureCard(id)),
  );
  expect(await offered()).toEqual(['start-a-container']);
  expect(configurationRegistry.getConfigurationValue('exploreFeatures.hiddenFeatures')).toEqual([
    'manage-docker',
    'explore-kubernetes',
  ]);
});
