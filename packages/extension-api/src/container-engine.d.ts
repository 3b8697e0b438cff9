import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import type { ContainerCreateOptions } from '@velkor-desktop/core-api/container-create-options';
import type {
  ContainerInspectInfo,
  ContainerStatsInfo,
  SimpleContainerInfo,
} from '@velkor-desktop/core-api/container-info';
import type {
  ContainerConnectionRef,
  EngineObjectRef,
  EngineReport,
  EngineType,
} from '@velkor-desktop/core-api/engine-info';
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { EngineImageInfo, ImageInspectInfo } from '@velkor-desktop/core-api/image-info';
import type { ImageBuildProgress, ImagePullProgress } from '@velkor-desktop/core-api/image-progress';
import type {
  ManifestCreateOptions,
  ManifestInspectInfo,
  ManifestPushOptions,
} from '@velkor-desktop/core-api/manifest-info';
import type {
  CreatedNetwork,
  NetworkCreateOptions,
  NetworkInfo,
} from '@velkor-desktop/core-api/network-info';
import type { PodCreateOptions, PodInfo, PodInspectInfo } from '@velkor-desktop/core-api/pod-info';
import type { SecretCreateOptions, SecretInfo } from '@velkor-desktop/core-api/secret-info';
import type { VelkorContainerSpec } from '@velkor-desktop/core-api/velkor-container-spec';
import type {
  CreatedVolume,
  VolumeCreateOptions,
  VolumeListInfo,
} from '@velkor-desktop/core-api/volume-info';
import type { RegistryAuthConfig } from './registry.d.ts';

export type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
export type { ContainerCreateOptions } from '@velkor-desktop/core-api/container-create-options';
export type {
  ContainerInspectInfo,
  ContainerStatsInfo,
  SimpleContainerInfo as ContainerInfo,
} from '@velkor-desktop/core-api/container-info';
export type { EngineObjectRef, EngineReport } from '@velkor-desktop/core-api/engine-info';
export type {
  EngineImageInfo as ImageInfo,
  ImageInspectInfo,
} from '@velkor-desktop/core-api/image-info';
export type { ImageBuildProgress, ImagePullProgress } from '@velkor-desktop/core-api/image-progress';
export type {
  ManifestCreateOptions,
  ManifestInspectInfo,
  ManifestPushOptions,
} from '@velkor-desktop/core-api/manifest-info';
export type {
  CreatedNetwork,
  NetworkCreateOptions,
  NetworkInfo,
} from '@velkor-desktop/core-api/network-info';
export type {
  PodCreateOptions,
  PodInfo,
  PodInspectInfo,
} from '@velkor-desktop/core-api/pod-info';
export type { SecretInfo } from '@velkor-desktop/core-api/secret-info';
export type { VelkorContainerSpec } from '@velkor-desktop/core-api/velkor-container-spec';
export type {
  CreatedVolume,
  VolumeCreateOptions,
  VolumeInfo,
  VolumeListInfo,
} from '@velkor-desktop/core-api/volume-info';

/** Something that happened on an engine, as the engine tells it. */
export interface ContainerEngineEvent {
  /** What the event is about: `container`, `image`, `pod`, `volume`, `network`, `secret` and others. */
  Type: string;
  /** What happened, such as `start`; empty when the engine doesn't say. */
  status: string;
  /** Of the object; empty when the engine doesn't say. */
  id: string;
  Action?: string;
  Actor?: { ID?: string; Attributes?: Record<string, string> };
  [field: string]: unknown;
}

/** What an engine runs on. Sizes are in bytes. */
export interface ContainerEngineInfo {
  engineId: string;
  engineName: string;
  engineType: EngineType;
  cpus?: number;
  /** A percentage. */
  cpuIdle?: number;
  memory?: number;
  memoryUsed?: number;
  diskSize?: number;
  diskUsed?: number;
}

export interface ListImagesOptions {
  /** Every engine when not given. */
  provider?: ContainerConnectionRef;
  /** Intermediate images too. */
  all?: boolean;
  filters?: string | Record<string, string[]>;
}

export interface ListInfosOptions {
  /** Every engine when not given. */
  provider?: ContainerConnectionRef;
}

export type SecretOptions = Omit<SecretCreateOptions, 'name' | 'data'>;

export interface VolumeOptions extends VolumeCreateOptions {
  /** The first running engine when not given. */
  provider?: ContainerConnectionRef;
}

export interface VolumeDeleteOptions {
  /** The first running engine when not given. */
  provider?: ContainerConnectionRef;
}

export type ImageBuildEventCallback = (event: 'stream' | 'error' | 'finish', data: string) => void;

/** The engine's own build options, and those that the application adds. */
export interface BuildImageOptions {
  /** The first running engine when not given. */
  provider?: ContainerConnectionRef;
  /** The Containerfile's path from the context folder. */
  containerFile?: string;
  /** The image's name. */
  tag?: string;
  platform?: string;
  /** The stage to build; the last when not given. */
  target?: string;
  buildargs?: Record<string, string>;
  labels?: Record<string, string>;
  /** Fetches the base images even when they are there. */
  pull?: boolean | string;
  nocache?: boolean;
  abortController?: AbortController;
  /** Leaves out registries whose credentials aren't valid. */
  validateRegistries?: boolean;

  remote?: string;
  q?: boolean;
  rm?: boolean;
  forcerm?: boolean;
  memory?: number;
  memswap?: number;
  cpushares?: number;
  cpusetcpus?: string;
  cpuperiod?: number;
  cpuquota?: number;
  shmsize?: number;
  squash?: boolean;
  networkmode?: string;
  outputs?: string;
  extrahosts?: string | string[];
  cachefrom?: string | string[];
}

/** Works with the container engines that are connected. An `engineId` is the provider's id, a dot and the connection's name. */
export interface ContainerEngineNamespace {
  /** Of all engines; one that fails contributes nothing, as in the other lists. */
  listContainers(): Promise<SimpleContainerInfo[]>;
  createContainer(engineId: string, options: ContainerCreateOptions): Promise<EngineObjectRef>;
  inspectContainer(engineId: string, containerId: string): Promise<ContainerInspectInfo>;
  startContainer(engineId: string, containerId: string): Promise<void>;
  stopContainer(engineId: string, containerId: string): Promise<void>;
  /** Stops it first, which can take as long as the container has for its end. */
  deleteContainer(engineId: string, containerId: string): Promise<void>;
  /** Resolves once the log is asked for; its text then goes to the callback. */
  logsContainer(engineId: string, containerId: string, callback: TextStreamCallback): Promise<void>;
  /** Gives the callback one sample after another until the result is disposed. */
  statsContainer(
    engineId: string,
    containerId: string,
    callback: (stats: ContainerStatsInfo) => void,
  ): Promise<Disposable>;
  /** Makes a container like another one, on the same or another Velkor engine. */
  replicateVelkorContainer(
    source: EngineObjectRef,
    target: { engineId: string },
    overrides: VelkorContainerSpec,
  ): Promise<{ Id: string }>;

  listImages(options?: ListImagesOptions): Promise<EngineImageInfo[]>;
  getImageInspect(engineId: string, imageId: string): Promise<ImageInspectInfo>;
  pullImage(
    connection: ContainerConnectionRef,
    name: string,
    callback: (progress: ImagePullProgress) => void,
    platform?: string,
    token?: CancellationToken,
  ): Promise<void>;
  /**
   * Resolves once the push has begun: that it failed, only the callback hears. It gets the engine's reports as JSON. Without
   * credentials of its own the push uses the user's for the registry.
   */
  pushImage(
    engineId: string,
    name: string,
    callback: TextStreamCallback,
    authInfo?: RegistryAuthConfig,
  ): Promise<void>;
  buildImage(
    contextFolder: string,
    callback: ImageBuildEventCallback,
    options?: BuildImageOptions,
  ): Promise<ImageBuildProgress[]>;
  tagImage(engineId: string, imageId: string, repository: string, tag?: string): Promise<void>;
  /** Writes the image as a tar archive. */
  saveImage(engineId: string, imageId: string, filePath: string, token?: CancellationToken): Promise<void>;
  deleteImage(engineId: string, imageId: string): Promise<EngineReport>;

  listPods(): Promise<PodInfo[]>;
  createPod(options: PodCreateOptions): Promise<{ engineId: string; Id: string }>;
  inspectPod(engineId: string, podId: string): Promise<PodInspectInfo>;
  startPod(engineId: string, podId: string): Promise<EngineReport>;
  stopPod(engineId: string, podId: string): Promise<EngineReport>;
  /** Stops it first, like a container. */
  removePod(engineId: string, podId: string): Promise<EngineReport>;

  createManifest(options: ManifestCreateOptions): Promise<{ engineId: string; Id: string }>;
  inspectManifest(engineId: string, name: string): Promise<ManifestInspectInfo>;
  pushManifest(options: ManifestPushOptions): Promise<EngineReport>;
  removeManifest(engineId: string, name: string): Promise<EngineReport>;

  listNetworks(): Promise<NetworkInfo[]>;
  createNetwork(connection: ContainerConnectionRef, options: NetworkCreateOptions): Promise<CreatedNetwork>;

  /** One record for each engine. */
  listVolumes(): Promise<VolumeListInfo[]>;
  createVolume(options?: VolumeOptions): Promise<CreatedVolume>;
  deleteVolume(name: string, options?: VolumeDeleteOptions): Promise<void>;

  listSecrets(): Promise<SecretInfo[]>;
  createSecret(name: string, data: string, options: SecretOptions): Promise<EngineObjectRef>;
  inspectSecret(engineId: string, secretId: string): Promise<SecretInfo>;
  removeSecret(engineId: string, secretId: string): Promise<void>;

  info(engineId: string): Promise<ContainerEngineInfo>;
  listInfos(options?: ListInfosOptions): Promise<ContainerEngineInfo[]>;
  readonly onEvent: Event<ContainerEngineEvent>;
}
