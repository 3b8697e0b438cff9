/** A tab of a pod's details page. */
export function getPodRoute({ name, engineId }: { name: string; engineId: string }, tab: string): string {
  return `/pods/velkor/${encodeURI(name)}/${encodeURIComponent(engineId)}/${tab}`;
}
