/*
 * Runs one build from its paths and cancellation token to the finished image or manifest. State is
 * shared through `info`: the build writes its token, task count and last error there, while a
 * cancel from the form clears `buildRunning`, which is looked at before each platform and before
 * the manifest. Output and errors go to the events collected under `key`, so `startBuild` has to
 * come first. A failure on the way becomes such an error event.
 */
import type { ImageBuildCallback } from '@velkor-desktop/core-api/bridge/images';
import type { OperationKey } from '@velkor-desktop/core-api/bridge/operationLog';
import type { ImageBuildProgress } from '@velkor-desktop/core-api/image-progress';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { BuildImageInfo } from './BuildImageInfo.svelte.ts';
import { collectBuildEvent } from './buildEvents.ts';
import { getPlatforms } from './platforms.ts';

interface ImageBuild {
  /** Its own record, in which the build keeps how it is going. */
  info: BuildImageInfo;
  key: OperationKey;
  /** A plain copy. */
  provider: ProviderContainerConnectionInfo | undefined;
  validateRegistries: boolean;
}

const CANCELLED = 'The build has been cancelled.';

/** Builds an image; for several platforms one for each, and a manifest that joins them. Resolves however that ends. */
export async function runImageBuild({ info, key, provider, validateRegistries }: ImageBuild): Promise<void> {
  const collect: ImageBuildCallback = (key, event, text) => {
    if (event === 'error') {
      info.buildError = text;
      info.buildParentImageName = /docker:\/\/(.*?):\s/s.exec(text)?.[1] ?? info.buildParentImageName;
    }
    collectBuildEvent(key, event, text);
  };

  try {
    if (!provider) throw new Error('There is no container engine available.');
    const folder = info.containerBuildContextDirectory;
    const containerfile = await window.pathRelative(folder, info.containerFilePath);
    const tokenId = await window.getCancellableTokenSource();
    // Rows without a key or a value are left out, such as the empty one a new form starts with. Of
    // two rows with the same key the later wins.
    const buildArguments = Object.fromEntries(
      info.buildArgs.filter(({ key, value }) => key && value).map(({ key, value }) => [key, value]),
    );

    const build = (name: string | undefined, platform: string): Promise<ImageBuildProgress[]> => {
      // The token is stored only below, so a cancel during the first awaits finds none to cancel;
      // the cleared flag is then what stops the build.
      throwIfCancelled(info);
      info.cancellableTokenId = tokenId;
      // Deleting a task counts this down again, and the build is forgotten at 0. It has to be
      // raised for each platform, or deleting one task would drop the record of the others.
      info.taskCount++;
      return window.buildImage(
        folder,
        containerfile,
        name,
        platform,
        provider,
        key,
        collect,
        tokenId,
        buildArguments,
        info.taskId,
        info.target,
        validateRegistries,
      );
    };

    const name = info.containerImageName;
    const platforms = getPlatforms(info.containerBuildPlatform);
    if (platforms.length === 1) {
      await build(name, info.containerBuildPlatform);
      return;
    }
    // Or the last step of a long build would fail.
    if (!(await window.canCreateManifest(provider))) {
      throw new Error(
        `${provider.displayName} can't join the images of several platforms. Choose a single platform, a Velkor engine, or Docker 28 or newer with containerd's image store.`,
      );
    }
    const images: string[] = [];
    // One platform after another, without a name: the images are known by their ids, and the
    // manifest takes the name.
    for (const platform of platforms) images.push(getBuiltImage(await build(undefined, platform), platform));
    throwIfCancelled(info);
    await window.createManifest({ images, name, provider });
  } catch (error: unknown) {
    // The task manager can cancel it too.
    const isCancelled = !info.buildRunning || (error instanceof Error && error.name === 'AbortError');
    // A cancel can surface as whatever error the stopped call throws, so the flag decides and not
    // the text.
    const message = isCancelled ? CANCELLED : messageOf(error);
    // What the engine has told as a part of its output is not told again.
    if (message !== info.buildError) collect(key, 'error', message);
  }
}

function throwIfCancelled({ buildRunning }: BuildImageInfo): void {
  if (!buildRunning) throw new Error(CANCELLED);
}

function getBuiltImage(reports: readonly ImageBuildProgress[], platform: string): string {
  // The id is taken from the first report that has an `aux`; `sha256:ab12` becomes
  // `containers-storage:ab12`.
  const id = reports.find(({ aux }) => aux)?.aux?.ID;
  if (!id) throw new Error(`The engine has not told which image it has built for ${platform}.`);
  return id.replace('sha256:', 'containers-storage:');
}
