/** Reads what `docker-compose --version --format=json` prints. The first generation doesn't know the format. */
export function parseVersion(output: string): string {
  const [, former] = /^docker-compose version ([^\s,]+)/.exec(output) ?? [];
  if (former) return former;
  const answer: unknown = JSON.parse(output);
  const version = typeof answer === 'object' && answer && 'version' in answer ? answer.version : undefined;
  if (typeof version !== 'string') throw new Error('malformed version output');
  return version;
}
