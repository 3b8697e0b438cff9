import { decodeSegment } from './routeSegment.ts';

type Names<Path> = Path extends `${string}:${infer Rest}`
  ? Rest extends `${infer Name}/${infer Tail}`
    ? Name | Names<Tail>
    : Rest
  : never;

/** What a pattern's `:name` segments stand for. */
export type PathParameters<Path extends string> = { [Name in Names<Path>]: string };

export interface PathMatch {
  params: Record<string, string>;
  /** The part of the path that the pattern stands for. */
  matched: string;
  /** What a pattern that ends in `/*` leaves for the routes inside. */
  rest: string;
}

/** Holds a path against a pattern; a slash at the end of either means nothing. */
export function matchPath(pattern: string, path: string): PathMatch | undefined {
  const isOpen = pattern.endsWith('/*');
  const expected = segmentsOf(isOpen ? pattern.slice(0, -2) : pattern);
  const actual = segmentsOf(path);
  if (isOpen ? actual.length < expected.length : actual.length !== expected.length) return undefined;

  const params: Record<string, string> = {};
  for (const [index, segment] of expected.entries()) {
    const value = actual[index] ?? '';
    if (segment.startsWith(':')) params[segment.slice(1)] = decodeSegment(value);
    else if (segment !== value) return undefined;
  }
  return {
    params,
    matched: toPath(actual.slice(0, expected.length)),
    rest: toPath(actual.slice(expected.length)),
  };
}

function segmentsOf(path: string): string[] {
  return path.split('/').filter(segment => segment !== '');
}

function toPath(segments: string[]): string {
  return segments.map(segment => `/${segment}`).join('');
}
