import { buildRoute } from '../navigation/buildRoute.ts';

/** A tab of a pod's details page. */
export function getPodRoute({ name, engineId }: { name: string; engineId: string }, tab: string): string {
  return buildRoute('/pods/velkor/:name/:engineId/:tab', { name, engineId, tab });
}
