import { expect, expectTypeOf, test } from 'vitest';
import type { Area } from './area.ts';
import { areas, type PageFunctions } from './areas.ts';

const all: Area[] = Object.values(areas);

function repeated(texts: string[]): string[] {
  return texts.filter((text, index) => texts.indexOf(text) !== index);
}

test('each function and each request channel is there once', () => {
  expect(repeated(all.flatMap(area => Object.keys(area.operations)))).toEqual([]);
  expect(repeated(all.flatMap(area => Object.keys(area.operations).map(area.channel)))).toEqual([]);
});

test('no function is missing', () => {
  expect(all.flatMap(area => Object.keys(area.operations))).toHaveLength(324);

  const count = (names: (keyof typeof areas)[]): number =>
    names.flatMap(name => Object.keys(areas[name].operations)).length;
  expect(count(['containers', 'images', 'pods', 'volumes', 'networks', 'engineSecrets', 'manifests'])).toBe(
    74,
  );
  expect(count(['imageRegistry', 'imageCheckers', 'imageFiles', 'containerfile'])).toBe(16);
  expect(count(['providers', 'providerConnections', 'proxy', 'cliTools'])).toBe(36);
  expect(count(['systemOverview', 'dockerCompatibility'])).toBe(2);
  expect(count(['kubernetes', 'kubernetesGenerators'])).toBe(62);
  expect(count(['extensions', 'extensionUpdates', 'extensionInstaller', 'extensionDevelopmentFolders'])).toBe(
    11,
  );
  expect(count(['extensionCatalog', 'featuredExtensions', 'recommendations', 'exploreFeatures'])).toBe(8);
  expect(count(['dockerDesktopExtensions', 'contributions', 'webviews', 'authentication'])).toBe(14);
  expect(count(['application', 'window', 'system'])).toBe(28);
});

test('the page gets the functions of every area', () => {
  expectTypeOf<PageFunctions['startContainer']>().parameters.toEqualTypeOf<
    [engineId: string, containerId: string]
  >();
  expectTypeOf<PageFunctions['getProxyState']>().returns.resolves.toBeNumber();
  expectTypeOf<PageFunctions>().not.toHaveProperty('noSuchFunction');
});
