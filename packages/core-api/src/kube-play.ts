/** Kubernetes YAML that an engine plays: a file or the text itself. */
export interface KubePlaySource {
  type: 'path' | 'content';
  value: string;
}

export interface KubePlayOptions {
  /** Builds the images whose folders lie beside the YAML. */
  build?: boolean;
  /** Replaces what an earlier play of the same YAML made. */
  replace?: boolean;
}

export interface KubePlayReport {
  Pods?: KubePlayPod[] | null;
  [field: string]: unknown;
}

export interface KubePlayPod {
  ContainerErrors?: string[] | null;
  [field: string]: unknown;
}
