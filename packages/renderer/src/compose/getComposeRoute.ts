import { buildRoute } from '../navigation/buildRoute.ts';

/** A tab of a compose group's details page. */
export function getComposeRoute({ name, engineId }: { name: string; engineId: string }, tab: string): string {
  return buildRoute('/compose/details/:name/:engineId/:tab', { name, engineId, tab });
}
