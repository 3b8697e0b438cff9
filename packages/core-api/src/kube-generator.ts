/** What Kubernetes YAML can be generated from. */
export type KubernetesGeneratorType = 'Compose' | 'Container' | 'Pod';

export interface KubeGeneratorInfo {
  id: string;
  name: string;
  types: KubernetesGeneratorType[];
  default: boolean;
}

/** Names or ids of one engine's objects. */
export type KubeGeneratorArgument = { engineId: string } & (
  | { containers: string[] }
  | { compose: string[] }
  | { pods: string[] }
);

export interface KubeGeneratorResult {
  yaml: string;
}
