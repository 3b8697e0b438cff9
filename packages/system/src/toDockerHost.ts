const PIPES = '//./pipe/';

/** The address under which Docker's programs reach an engine. Windows takes the path of a pipe with either kind of slash. */
export function toDockerHost(socketPath: string): string {
  const path = socketPath.replaceAll('\\', '/');
  return path.startsWith(PIPES) ? `npipe://${path}` : `unix://${socketPath}`;
}
