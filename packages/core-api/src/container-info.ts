import type * as Dockerode from 'dockerode';
import type { HostConfig } from './container-create-options.ts';
import type { EngineOrigin, Sparse, TypedEngineOrigin } from './engine-info.ts';

/** A container in the merged list of all engines. */
export interface ContainerInfo extends TypedEngineOrigin {
  Id: string;
  /** Each begins with a slash. */
  Names: string[];
  Image: string;
  ImageID: string;
  Command?: string;
  /** Seconds since the Unix epoch. */
  Created: number;
  State: string;
  /** The state in words, such as "Up 5 minutes". */
  Status?: string;
  /** An ISO date; empty when unknown. */
  StartedAt: string;
  Ports: ContainerPort[];
  Labels: Record<string, string>;
  /** The container holds its pod together and runs nothing of its own. */
  IsInfra?: boolean;
  pod?: ContainerPod;
  /** `Image` in Base64. */
  ImageBase64RepoTag: string;
}

export interface ContainerPort {
  IP?: string;
  PrivatePort: number;
  PublicPort?: number;
  /** The protocol. */
  Type: string;
}

export interface ContainerPod {
  id: string;
  name: string;
  status: string;
  engineId: string;
}

/** A container just as its engine lists it. */
export type EngineContainerInfo = Dockerode.ContainerInfo;

export interface SimpleContainerInfo extends EngineContainerInfo, TypedEngineOrigin {}

export interface ContainerInspectInfo
  extends Omit<Dockerode.ContainerInspectInfo, 'Config' | 'HostConfig'>,
    EngineOrigin {
  Config: Sparse<Dockerode.ContainerInspectInfo['Config']>;
  HostConfig: Sparse<HostConfig>;
}

/** One sample of a container's use of its machine. A container that doesn't run has hardly any figures. */
export interface ContainerStatsInfo
  extends Omit<Dockerode.ContainerStats, 'networks' | 'memory_stats' | 'cpu_stats' | 'precpu_stats'>,
    EngineOrigin {
  networks?: Dockerode.NetworkStats;
  memory_stats: Sparse<Dockerode.MemoryStats>;
  cpu_stats: Sparse<Dockerode.CPUStats>;
  precpu_stats: Sparse<Dockerode.CPUStats>;
}
