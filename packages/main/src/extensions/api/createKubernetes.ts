/*
 * Gives an extension the kubeconfig, the creation of resources and the registration of generators.
 * Calls are forwarded to the Kubernetes client or the generator registry, and their results are
 * returned unchanged; nothing here is tied to the extension.
 */
import type { KubernetesNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createKubernetes(
  _extension: AnalyzedExtension,
  {
    kubernetesClient: client,
    kubernetesGeneratorRegistry,
  }: Pick<ApiServices, 'kubernetesClient' | 'kubernetesGeneratorRegistry'>,
): KubernetesNamespace {
  return {
    getKubeconfig: () => client.getKubeconfig(),
    setKubeconfig: location => client.setKubeconfig(location),
    onDidUpdateKubeconfig: client.onDidUpdateKubeconfig,
    createResources: (context, manifests) => client.manifests.createResources(context, manifests),
    registerKubernetesGenerator: generator => kubernetesGeneratorRegistry.registerKubeGenerator(generator),
  };
}
