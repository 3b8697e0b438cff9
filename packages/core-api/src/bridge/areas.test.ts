/// <reference types="vite/client" />

import { expect, expectTypeOf, test } from 'vitest';
import type { Area } from './area.ts';
import { areas, type PageFunctions } from './areas.ts';

/**
 * Widened to `Area[]`, so that `includes` below accepts an area with whatever operations.
 */
const all: Area[] = Object.values(areas);

function isArea(value: unknown): value is Area {
  return typeof value === 'object' && value !== null && 'operations' in value && 'replyChannel' in value;
}

/**
 * `indexOf` finds the first occurrence, so later ones are kept: `['a', 'b', 'a']` gives `['a']`.
 */
function repeated(texts: string[]): string[] {
  return texts.filter((text, index) => texts.indexOf(text) !== index);
}

test('each function and each request channel is there once', () => {
  // The functions of all areas are joined into one flat type, so a name may belong to one area
  // only.
  expect(repeated(all.flatMap(area => Object.keys(area.operations)))).toEqual([]);
  expect(repeated(all.flatMap(area => Object.keys(area.operations).map(area.channel)))).toEqual([]);
});

test('no area is forgotten', () => {
  // Extensions' pages have bridges of their own.
  const files = import.meta.glob<Record<string, unknown>>(['./*.ts', '!./*.test.ts', '!./*Page.ts'], {
    eager: true,
  });
  const declared = Object.values(files).flatMap(module => Object.values(module).filter(isArea));
  // If the glob matched nothing, the next check would pass without having compared anything.
  expect(declared.length).toBeGreaterThan(0);
  // Areas are compared by identity. A failure shows the operations' names, since an area carries
  // no name of its own.
  expect(declared.filter(area => !all.includes(area)).map(area => Object.keys(area.operations))).toEqual([]);
});

test('the page gets the functions of every area', () => {
  expectTypeOf<PageFunctions['startContainer']>().parameters.toEqualTypeOf<
    [engineId: string, containerId: string]
  >();
  expectTypeOf<PageFunctions['getProxyState']>().returns.resolves.toBeNumber();
  expectTypeOf<PageFunctions>().not.toHaveProperty('noSuchFunction');
});
