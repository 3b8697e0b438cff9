import type { KubernetesNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createKubernetes(
  _extension: AnalyzedExtension,
  { kubernetesGeneratorRegistry }: Pick<ApiServices, 'kubernetesGeneratorRegistry'>,
): Partial<KubernetesNamespace> {
  return {
    registerKubernetesGenerator: generator => kubernetesGeneratorRegistry.registerKubeGenerator(generator),
  };
}
