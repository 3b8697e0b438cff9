import type {
  KubeGeneratorArgument,
  KubeGeneratorInfo,
  KubeGeneratorResult,
  KubernetesGeneratorType,
} from '../kube-generator.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const kubernetesGenerators = area('kubernetes-generator-registry', {
  /** YAML for containers or pods of one engine, made by the default generator. */
  generateVelkorKube: request<[engineId: string, names: string[]], string>(
    'container-provider-registry:generateVelkorKube',
  ),
  /** Made by the default generator when none is named. */
  generateKube: request<[items: KubeGeneratorArgument[], generatorId?: string], KubeGeneratorResult>(),
  /** Those that can generate from each of the types. */
  getKubeGeneratorsInfos: request<
    [types?: KubernetesGeneratorType | KubernetesGeneratorType[]],
    KubeGeneratorInfo[]
  >('kube-generator-registry:getKubeGeneratorsInfos'),
});
