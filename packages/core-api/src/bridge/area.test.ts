/*
 * Checks the channel and method names that `area` derives, and that the types for the page and for
 * the main process follow the declaration. `expectTypeOf` does nothing at run time, so only a type
 * check notices when those expectations break.
 */
import { describe, expect, expectTypeOf, test } from 'vitest';
import { area, type HandlersOf, type PageFunctionsOf } from './area.ts';
import { request, stream } from './operation.ts';

/**
 * Has a default name, an own name, a full channel and a stream; `second` and `follow` also send
 * something other than what the page passes.
 */
const sample = area('sample', {
  first: request<[id: string], number>(),
  second: request<[all?: boolean], void, [boolean]>({ name: 'other', wire: (all = true) => [all] }),
  third: request<[], void>('elsewhere:third'),
  follow: stream<number>()((id: string, onLine: (line: string) => void) => ({
    listener: { onData: onLine },
    request: callerId => [id, callerId],
  })),
});

describe('area', () => {
  test('gives each operation its channel', () => {
    expect(sample.channel('first')).toBe('sample:first');
    expect(sample.channel('second')).toBe('sample:other');
    // The name has a colon already, so the prefix `sample` is left off.
    expect(sample.channel('third')).toBe('elsewhere:third');
  });

  test('page functions and handlers have the types of the declaration', () => {
    expectTypeOf<PageFunctionsOf<typeof sample>>().toEqualTypeOf<{
      first: (id: string) => Promise<number>;
      second: (all?: boolean) => Promise<void>;
      third: () => Promise<void>;
      follow: (id: string, onLine: (line: string) => void) => Promise<number>;
    }>();
    type Handlers = HandlersOf<typeof sample>;
    expectTypeOf<Parameters<Handlers['second']>>().toEqualTypeOf<[boolean]>();
    // The callback isn't sent: the handler gets the caller id in its place.
    expectTypeOf<Parameters<Handlers['follow']>>().toEqualTypeOf<[string, number]>();
  });

  test('a service answers under its own names, and nothing that is left unanswered', () => {
    const prefixed = area(
      'things',
      {
        thingsGetAPIKeys: request<[], string[]>(),
        restartThing: request<[id: string], void>('restart'),
        thingsForgotten: request<[], void, [], never>(),
      },
      'things',
    );
    // Only the first letter after the prefix is lowered, so `GetAPIKeys` keeps its other capitals.
    expect(prefixed.method('thingsGetAPIKeys')).toBe('getAPIKeys');
    expect(prefixed.channel('thingsGetAPIKeys')).toBe('things:getAPIKeys');
    // The method follows the page's name, not the channel's `restart`.
    expect(prefixed.method('restartThing')).toBe('restartThing');
    expectTypeOf<keyof HandlersOf<typeof prefixed>>().toEqualTypeOf<'getAPIKeys' | 'restartThing'>();
  });
});
