import type { ContainerConnectionRef, EngineReport } from '../engine-info.ts';
import type { KubePlayOptions, KubePlayReport, KubePlaySource } from '../kube-play.ts';
import type { PodCreateOptions, PodInfo, PodInspectInfo } from '../pod-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

type Pod = [engineId: string, podId: string];

export const pods = area('container-provider-registry', {
  listPods: request<[], PodInfo[]>(),
  createPod: request<[options: PodCreateOptions], { Id: string; engineId: string }>(),
  startPod: request<Pod, EngineReport>(),
  stopPod: request<Pod, EngineReport>(),
  restartPod: request<Pod, EngineReport>(),
  unpausePod: request<Pod, EngineReport>(),
  removePod: request<Pod, EngineReport>(),
  prunePods: request<[engineId: string], EngineReport>(),
  getPodInspect: request<Pod, PodInspectInfo>(),
  /** Makes the pods, and what else the engine knows, of Kubernetes YAML. */
  playKube: request<
    [
      source: KubePlaySource,
      connection: ContainerConnectionRef,
      options: KubePlayOptions & { cancellableTokenId?: number },
    ],
    KubePlayReport
  >(),
});
