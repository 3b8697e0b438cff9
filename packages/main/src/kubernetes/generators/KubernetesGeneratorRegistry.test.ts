/*
 * Follows generators through the registry, from registration by way of listing and generating to
 * removal, with `VelkorKube` as the default one on top of a fake engine.
 */
import { expect, test } from 'vitest';
import { KubernetesGeneratorRegistry } from './KubernetesGeneratorRegistry.ts';
import { VelkorKube } from './VelkorKube.ts';

test('the default generator makes a document for each item, until it is taken back', async () => {
  const registry = new KubernetesGeneratorRegistry();
  const kube = { generateVelkorKube: async (id: string, names: string[]) => `${id}: ${names}` };
  const velkorKube = new VelkorKube({ kube }, registry);
  velkorKube.init();
  // This one uses up the id 1, so the next gets 2 although 1 is free again.
  registry
    .registerKubeGenerator({ name: 'Gone', types: 'Pod', generate: async () => ({ yaml: '' }) })
    .dispose();
  registry.registerKubeGenerator({ name: 'Other', types: 'Pod', generate: async () => ({ yaml: 'other' }) });

  expect(registry.getKubeGeneratorsInfos('Pod')).toEqual([
    { id: '0', name: 'VelkorKube', types: ['Compose', 'Container', 'Pod'], default: true },
    { id: '2', name: 'Other', types: ['Pod'], default: false },
  ]);
  // Only a generator that knows both types is listed, which leaves out `Other`.
  expect(registry.getKubeGeneratorsInfos(['Pod', 'Compose'])).toMatchObject([{ id: '0' }]);
  const items = [
    { engineId: 'a', pods: ['web'] },
    { engineId: 'b', containers: ['db', 'cache'] },
  ];
  // Two items become two documents in the order of the items. The fake writes its names with a
  // comma between them.
  expect(await registry.generateKube(items)).toEqual({ yaml: 'a: web\n---\nb: db,cache' });
  expect(await registry.generateKube(items, '2')).toEqual({ yaml: 'other' });
  expect(await registry.generateVelkorKube('a', ['web'])).toBe('a: web');

  // The registry still remembers 0 as the default id, but finds nothing under it.
  velkorKube.dispose();
  await expect(registry.generateVelkorKube('a', [])).rejects.toThrow('Cannot find default KubeGenerator.');
  await expect(registry.generateKube([], '9')).rejects.toThrow('kubeGenerator with id 9 cannot be found.');
});
