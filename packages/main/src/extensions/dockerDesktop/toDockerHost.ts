const PIPES = '\\\\.\\pipe\\';

/** The address under which Docker's programs reach an engine. */
export function toDockerHost(socketPath: string): string {
  return socketPath.startsWith(PIPES)
    ? `npipe:////./pipe/${socketPath.slice(PIPES.length)}`
    : `unix://${socketPath}`;
}
