/** A tab of a compose group's details page. */
export function getComposeRoute({ name, engineId }: { name: string; engineId: string }, tab: string): string {
  return `/compose/details/${encodeURI(name)}/${encodeURI(engineId)}/${tab}`;
}
