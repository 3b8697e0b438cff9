import type { PathParameters } from './matchPath.ts';
import { encodeSegment } from './routeSegment.ts';

/**
 * The route that a pattern of the route table stands for: `buildRoute('/networks/:name/:engineId/summary', network)`. Each
 * value stays one segment, whatever signs are in it.
 */
export function buildRoute<const Path extends string>(
  pattern: Path,
  parameters: NoInfer<PathParameters<Path>>,
): string {
  const values = new Map<string, string>(Object.entries(parameters));
  return pattern.replace(/:(\w+)/g, (_mark, name: string) => encodeSegment(values.get(name) ?? ''));
}
