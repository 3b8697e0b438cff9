/*
 * Connects the page's image requests to the registry's image services. Requests that take long run
 * as tasks, so the task manager shows them, and pulls, pushes and builds also open a stream that
 * carries their reports to the caller. Where the page gives a token id, one cancellation reaches
 * both the task and the work behind it.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { images } from '@velkor-desktop/core-api/bridge/images';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { PageRequests } from '../../ipc/PageRequests.ts';
import type { PageStreams } from '../../ipc/PageStreams.ts';
import { unite } from '../../ipc/unite.ts';
import { cancellableBy } from '../../tasks/cancellableBy.ts';
import { runAsTask } from '../../tasks/runAsTask.ts';
import type { ContainerProviderRegistry } from '../ContainerProviderRegistry.ts';
import { unlessGone } from '../client/unlessGone.ts';
import type { PageServices } from '../PageServices.ts';
import { BuildOutput } from './BuildOutput.ts';
import { buildInTask } from './buildInTask.ts';
import { pullInTask } from './pullInTask.ts';
import { pushInTask } from './pushInTask.ts';
import { updateInTask } from './updateInTask.ts';

/** Answers the page's requests about images. */
export function handleImageRequests(
  requests: PageRequests,
  registry: ContainerProviderRegistry,
  services: PageServices,
  streams: PageStreams,
): void {
  const { imageTransfers, imageArchives } = registry;
  const { taskManager, cancellationTokenRegistry } = services;
  // One image gives `Saving image`, two give `Saving images`.
  const titleFor = (doing: string, { length }: unknown[]): string => `${doing} image${length > 1 ? 's' : ''}`;
  const describe =
    (doing: string) =>
    (error: unknown): string =>
      `Something went wrong while trying to ${doing} images: ${messageOf(error)}`;

  requests.answer(images, unite(registry.images, registry.imageListings), {
    deleteImage: (...image) => unlessGone(registry.images.deleteImage(...image)),
    pullImage: (connection, name, callerId, platform, tokenId) => {
      // Opened before the task starts, so the first report already has a stream to go to.
      const { send } = streams.open(images, 'pullImage', callerId);
      const { abortController, signal, taskOptions } = cancellableBy(cancellationTokenRegistry, tokenId);
      const onProgress = (progress: Parameters<typeof send>[1]) => void send('onData', progress);
      // The transfer gets the controller and the task gets its signal, so both learn of the same
      // cancellation.
      const pull = () => imageTransfers.pullImage(connection, name, onProgress, platform, abortController);
      return pullInTask(taskManager, name, taskOptions, pull, signal);
    },
    // No token comes with a push, so it can't be cancelled from here. `pushImage` resolves before
    // the transfer is over, so `pushInTask` is handed the way to start it and the way to report,
    // and can follow the events in between.
    pushImage: (engineId, name, callerId) => {
      const { send } = streams.open(images, 'pushImage', callerId);
      return pushInTask(
        taskManager,
        name,
        callback => imageTransfers.pushImage(engineId, name, callback),
        (event, text) => void send('onData', event, text),
      );
    },
    // The arguments come by position, so their order must stay that of the page's request.
    buildImage: (
      contextFolder,
      containerFile,
      tag,
      platform,
      provider,
      callerId,
      tokenId,
      buildargs,
      pageTaskId,
      target,
      validateRegistries,
    ) => {
      const { send } = streams.open(images, 'buildImage', callerId);
      const { abortController, signal } = cancellableBy(cancellationTokenRegistry, tokenId);
      const options = {
        ...{ containerFile, tag, platform, provider, buildargs, target, validateRegistries },
        // A failed step would leave its container, under a name that nobody has given.
        forcerm: true,
        abortController,
      };
      // The build's events pass through this object on their way to the page; they are not sent
      // directly.
      const output = new BuildOutput((event, text) => send('onData', event, text));
      const build = () =>
        registry.imageBuilds.buildImage(contextFolder, (...event) => output.tell(...event), options, false);
      // `pageTaskId` goes to the task alone: the build knows nothing of the page's form.
      return buildInTask(services, { tag, target, pageTaskId, signal }, build);
    },
    updateImages: (list, tokenId) => {
      const { signal, taskOptions } = cancellableBy(cancellationTokenRegistry, tokenId);
      const title = titleFor('Updating', list);
      // All images of the list share one signal. After a cancellation, tags not yet pulled end as
      // failed results.
      const update = () => registry.imageUpdates.updateImages(list, signal);
      return updateInTask(taskManager, { title, ...taskOptions }, update, signal);
    },
    // Saving and loading take no token and open no stream: the page learns the outcome from the
    // task and from the answer to its request.
    saveImages: options =>
      runAsTask(taskManager, {
        title: titleFor('Saving', options.images),
        run: () => imageArchives.saveImages(options),
        describe: describe('save'),
      }),
    loadImages: options =>
      runAsTask(taskManager, {
        title: titleFor('Loading', options.archives),
        run: () => imageArchives.loadImages(options),
        describe: describe('load'),
      }),
  } satisfies Partial<HandlersOf<typeof images>>);
}
