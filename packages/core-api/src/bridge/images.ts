import type { ContainerConnectionRef, EngineObjectRef, EngineReport } from '../engine-info.ts';
import type { EngineImageInfo, ImageHistoryEntry, ImageInspectInfo, ResolvedImage } from '../image-info.ts';
import type { ImageBuildProgress, ImagePullProgress } from '../image-progress.ts';
import type { ImageUpdateResult } from '../image-update.ts';
import { area } from './area.ts';
import { request, stream } from './operation.ts';
import type { OperationKey } from './operationLog.ts';
import { type TextStreamCallback, textStream } from './textStream.ts';

type Image = [engineId: string, imageId: string];

export interface ImageListOptions {
  /** Every engine when not given. */
  provider?: ContainerConnectionRef;
  /** Intermediate images too. */
  all?: boolean;
  filters?: string | Record<string, string[]>;
}

/** Gets the build's key, then `stream` or `error` with a piece of output, and at last `finish` with the failure, if any. */
export type ImageBuildCallback = (
  key: OperationKey,
  event: 'stream' | 'error' | 'finish',
  text: string,
) => void;

export const images = area('container-provider-registry', {
  listImages: request<[options?: ImageListOptions], EngineImageInfo[]>(),
  getImageInspect: request<Image, ImageInspectInfo>(),
  getImageHistory: request<Image, ImageHistoryEntry[]>(),
  resolveImage: request<[connection: ContainerConnectionRef, name: string], ResolvedImage | undefined>(),
  /** Resolves with the full names that a short one may stand for. */
  resolveShortnameImage: request<[connection: ContainerConnectionRef, name: string], string[]>(),

  /** With an id, only if the name still stands for that image. */
  deleteImage: request<[...Image, expectedId?: string], EngineReport>(),
  tagImage: request<[engineId: string, imageId: string, repository: string, tag?: string], void>(),
  /** With `all` false only images without a tag go. */
  pruneImages: request<[engineId: string, all?: boolean], void, [engineId: string, all: boolean]>({
    wire: (engineId, all = true) => [engineId, all],
  }),

  pullImage: stream<void>()(
    (
      connection: ContainerConnectionRef,
      name: string,
      callback: (progress: ImagePullProgress) => void,
      platform?: string,
      cancellableTokenId?: number,
    ) => ({
      listener: { onData: callback },
      request: callerId => [connection, name, callerId, platform, cancellableTokenId],
    }),
    { until: 'settled' },
  ),
  pushImage: stream<void>()(
    (engineId: string, name: string, callback: TextStreamCallback) => ({
      listener: { onData: callback },
      request: callerId => [engineId, name, callerId],
    }),
    textStream,
  ),
  updateImages: request<[images: EngineObjectRef[], cancellableTokenId?: number], ImageUpdateResult[]>(),
  /** Resolves with the reports that say which image has been built; the output goes to the callback alone. */
  buildImage: stream<ImageBuildProgress[]>()(
    (
      contextFolder: string,
      /** Its path from the context folder. */
      containerfile: string,
      name: string | undefined,
      platform: string,
      connection: ContainerConnectionRef,
      key: OperationKey,
      callback: ImageBuildCallback,
      cancellableTokenId?: number,
      buildArguments?: Record<string, string>,
      /** The page's own number for the build, which leads back to it. */
      taskId?: number,
      /** The stage to build; the last when not given. */
      target?: string,
      /** Leaves out registries whose credentials aren't valid. */
      validateRegistries?: boolean,
    ) => ({
      listener: {
        onData: (event: Parameters<ImageBuildCallback>[1], text: string) => callback(key, event, text),
      },
      request: callerId => [
        contextFolder,
        containerfile,
        name,
        platform,
        connection,
        callerId,
        cancellableTokenId,
        buildArguments,
        taskId,
        target,
        validateRegistries,
      ],
    }),
    { until: 'settled', confirmed: true },
  ),

  saveImages: request<[options: { images: EngineObjectRef[]; outputTarget: string }], void>(),
  loadImages: request<[options: { provider: ContainerConnectionRef; archives: string[] }], void>(),
});
