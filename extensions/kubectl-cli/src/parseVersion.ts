/** Reads what `kubectl version --client -o json` prints. */
export function parseVersion(output: string): string {
  const { clientVersion }: { clientVersion?: { gitVersion?: unknown } } = JSON.parse(output);
  const version = clientVersion?.gitVersion;
  if (typeof version !== 'string' || !version) throw new Error('Cannot extract version from stdout');
  return version;
}
