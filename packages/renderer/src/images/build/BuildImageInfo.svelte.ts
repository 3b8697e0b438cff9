import type { OperationKey } from '@velkor-desktop/core-api/bridge/operationLog';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';

export interface BuildArgument {
  key: string;
  value: string;
}

/** A form for building an image and, once that has begun, how the build is going. */
export interface BuildImageInfo {
  /** The build's number; 0 for a form that nothing was built from yet. */
  taskId: number;
  containerImageName: string;
  buildRunning: boolean;
  /** The build has ended, in whatever way. */
  buildFinished: boolean;
  containerFilePath: string;
  containerBuildContextDirectory: string;
  /** The platforms to build for, joined by commas. */
  containerBuildPlatform: string;
  buildArgs: BuildArgument[];
  /** The stage to build; the last when not given. */
  target?: string;
  /** How many tasks lead to the build: one for each platform. */
  taskCount: number;
  /** Leads to the build's output. */
  buildImageKey?: OperationKey;
  cancellableTokenId?: number;
  selectedProvider?: ProviderContainerConnectionInfo;
  buildError?: string;
  /** The image that the build couldn't pull. */
  buildParentImageName?: string;
}

export function newBuildImageInfo(): BuildImageInfo {
  const info = $state<BuildImageInfo>({
    taskId: 0,
    containerImageName: '',
    buildRunning: false,
    buildFinished: false,
    containerFilePath: '',
    containerBuildContextDirectory: '',
    containerBuildPlatform: '',
    buildArgs: [{ key: '', value: '' }],
    taskCount: 0,
  });
  return info;
}

/** Made from a build, a form to go on with: what is changed in it doesn't change the build. */
export function cloneBuildImageInfo(info: BuildImageInfo): BuildImageInfo {
  const clone = $state<BuildImageInfo>({ ...$state.snapshot(info), taskId: 0 });
  return clone;
}
