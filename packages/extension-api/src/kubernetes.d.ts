import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type {
  KubeGeneratorArgument,
  KubeGeneratorResult,
  KubernetesGeneratorType,
} from '@velkor-desktop/core-api/kube-generator';
import type { Uri } from '@velkor-desktop/core-api/uri';

export type {
  KubeGeneratorArgument,
  KubeGeneratorResult,
  KubernetesGeneratorType,
} from '@velkor-desktop/core-api/kube-generator';

export interface KubeconfigUpdateEvent {
  type: 'CREATE' | 'UPDATE' | 'DELETE';
  location: Uri;
}

/** Makes Kubernetes YAML of containers, pods or Compose projects. */
export interface KubernetesGeneratorProvider {
  name: string;
  types: KubernetesGeneratorType | KubernetesGeneratorType[];
  generate(items: KubeGeneratorArgument[]): Promise<KubeGeneratorResult>;
}

/** The clusters of the user's kubeconfig. */
export interface KubernetesNamespace {
  /** The file may not exist. */
  getKubeconfig(): Uri;
  setKubeconfig(kubeconfig: Uri): Promise<void>;
  readonly onDidUpdateKubeconfig: Event<KubeconfigUpdateEvent>;
  /** Creates those objects that don't exist yet. */
  createResources(context: string, manifests: unknown[]): Promise<unknown[]>;
  /** The extension keeps the result: it isn't disposed when the extension stops. */
  registerKubernetesGenerator(provider: KubernetesGeneratorProvider): Disposable;
}
