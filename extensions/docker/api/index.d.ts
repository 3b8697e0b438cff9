export interface DockerContextParsingInfo {
  name: string;
  metadata: { description: string };
  endpoints: {
    docker: {
      /** Such as `unix:///var/run/docker.sock`. A stored context may have none. */
      host?: string;
    };
  };
}

export interface DockerContextInfo extends DockerContextParsingInfo {
  isCurrentContext: boolean;
}

/** The exports of the extension `velkor-desktop.docker`. */
export interface DockerExtensionApi {
  listContexts(): Promise<DockerContextInfo[]>;
  /** Adds a context for the Docker CLI, or replaces the one of the same name. It doesn't become the current one. */
  createContext(context: DockerContextParsingInfo): Promise<void>;
  removeContext(name: string): Promise<void>;
}
