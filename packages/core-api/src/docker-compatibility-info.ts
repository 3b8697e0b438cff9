/** What answers at the address where Docker's own tools look for an engine. */
export type DockerCompatibilityInfo =
  | { status: 'unreachable' }
  | {
      status: 'running';
      serverInfo: DockerSocketServerInfo;
      /** On macOS, the connection whose engine it is. */
      connectionInfo?: DockerSocketConnectionInfo;
    };

export interface DockerSocketServerInfo {
  type: 'docker' | 'velkor' | 'unknown';
  serverVersion: string;
  operatingSystem: string;
  osType: string;
  architecture: string;
}

export interface DockerSocketConnectionInfo {
  provider: { id: string; name: string };
  name: string;
  displayName: string;
  /** The page's route to the connection. */
  link: string;
}
