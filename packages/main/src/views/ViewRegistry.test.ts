/*
 * Takes two extensions through registering, listing and disposing, and checks that a view without
 * a condition is refused with a warning.
 */
import { expect, test, vi } from 'vitest';
import { ViewRegistry } from './ViewRegistry.ts';

test('lists views by extension, without those that would decorate every row', () => {
  // Records the warnings and keeps them out of the test's output.
  const warned = vi.spyOn(console, 'warn').mockReturnValue();
  const registry = new ViewRegistry();
  const icon = { when: 'isKind', icon: 'fas fa-cubes' };
  const badge = { when: 'isLocal', badge: { label: 'local' } };
  // The first icon has no when clause, so it must be missing from the lists below.
  const kind = registry.registerViews('acme.kind', {
    'icons/containersList': [{ icon: 'fas fa-eye' }, icon],
    'icons/image': [badge],
  });
  registry.registerViews('acme.other', { 'icons/image': [icon] });

  expect(warned.mock.calls).toEqual([
    ['When clause is empty for view icons/containersList of extension acme.kind.'],
  ]);
  const ofKind = [
    { extensionId: 'acme.kind', viewId: 'icons/containersList', value: icon },
    { extensionId: 'acme.kind', viewId: 'icons/image', value: badge },
  ];
  const ofOther = [{ extensionId: 'acme.other', viewId: 'icons/image', value: icon }];
  expect(registry.listViewsContributions()).toEqual([...ofKind, ...ofOther]);
  expect(registry.fetchViewsContributions('acme.kind')).toEqual(ofKind);

  // Removes both views of this extension and must leave the other's, though they share the id
  // icons/image.
  kind.dispose();
  expect(registry.listViewsContributions()).toEqual(ofOther);
  expect(registry.fetchViewsContributions('acme.kind')).toEqual([]);
});
