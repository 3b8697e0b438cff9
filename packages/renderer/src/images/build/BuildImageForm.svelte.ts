import type { Terminal } from '@xterm/xterm';
import { get } from 'svelte/store';
import { TerminalFeed } from '../../terminal/TerminalFeed.ts';
import { cloneBuildImageInfo, newBuildImageInfo } from './BuildImageInfo.svelte.ts';
import { buildEventCallbacks } from './buildEventCallbacks.ts';
import { detachBuildCallbacks, reattachBuildCallbacks, startBuild } from './buildEvents.ts';
import { buildImageTasks, lastUpdatedTaskId, nextBuildTaskId, storeBuildTask } from './buildImageTasks.ts';
import { getPlatforms } from './platforms.ts';
import { runImageBuild } from './runImageBuild.ts';

/** What went wrong may stand at the beginning of a long output. */
const KEPT_LINES = 100_000;

/** Builds images, and shows one build at a time. Each goes on when the form has gone, and can be shown again. */
export class BuildImageForm {
  /** While a build runs its own record, otherwise one that belongs to the form alone. */
  info = $state.raw(newBuildImageInfo());
  validateRegistries = $state(true);

  readonly platforms = $derived(getPlatforms(this.info.containerBuildPlatform));
  readonly nameError = $derived(
    this.info.containerImageName === this.info.containerImageName.toLowerCase()
      ? undefined
      : 'Image name should be lowercase',
  );
  readonly canBuild = $derived.by(() => {
    const { containerFilePath, containerBuildContextDirectory, containerImageName, selectedProvider } =
      this.info;
    const isNamed = containerImageName !== '' || this.platforms.length === 1;
    return Boolean(
      containerFilePath &&
        containerBuildContextDirectory &&
        this.platforms.length > 0 &&
        isNamed &&
        !this.nameError &&
        selectedProvider,
    );
  });

  #feed: TerminalFeed | undefined;
  /** The context as the form has filled it in. */
  #filledContext: string | undefined;
  readonly #unsubscribe = lastUpdatedTaskId.subscribe(taskId => {
    if (taskId && taskId === this.info.taskId) this.info = cloneBuildImageInfo(this.info);
  });

  /**
   * The folder with the Containerfile becomes the context, unless there is one. It follows a path that is being typed, until the
   * user chooses another.
   */
  setContainerfile(path: string): void {
    const { info } = this;
    const { containerFilePath: before, containerBuildContextDirectory: context } = info;
    const isBeingTyped = path.startsWith(before) || before.startsWith(path);
    info.containerFilePath = path;
    if (!context || (isBeingTyped && context === this.#filledContext)) {
      this.#filledContext = getFolder(path);
      info.containerBuildContextDirectory = this.#filledContext;
    }
  }

  /** What the user has entered stays, also where it is what the form would fill in. */
  setContext(folder: string): void {
    this.#filledContext = undefined;
    this.info.containerBuildContextDirectory = folder;
  }

  /** Shows a build of this page; the form stays as it is when there is none with this number. */
  show(taskId: number): void {
    const task = get(buildImageTasks).get(taskId);
    if (!task || task === this.info) return;
    this.#leaveBuild();
    this.info = task.buildFinished ? cloneBuildImageInfo(task) : task;
    this.#replay();
  }

  /** Shows the output in the terminal until the returned function is called. */
  attach(terminal: Terminal): () => void {
    terminal.options.scrollback = Math.max(terminal.options.scrollback ?? 0, KEPT_LINES);
    this.#feed = new TerminalFeed(terminal);
    this.#replay();
    return () => {
      this.#leaveBuild();
      this.#feed = undefined;
    };
  }

  async build(): Promise<void> {
    // A former build that was cancelled may still be ending: it keeps its own record.
    const info = cloneBuildImageInfo(this.info);
    this.#leaveBuild();
    const key = startBuild(this.#createCallbacks(info.containerImageName));
    Object.assign(info, {
      taskId: nextBuildTaskId(),
      buildImageKey: key,
      buildRunning: true,
      buildFinished: false,
      cancellableTokenId: undefined,
      buildError: undefined,
      buildParentImageName: undefined,
      taskCount: 0,
    });
    this.info = info;
    storeBuildTask(info);
    const { validateRegistries } = this;
    await runImageBuild({ info, key, provider: $state.snapshot(info.selectedProvider), validateRegistries });

    info.cancellableTokenId = undefined;
    info.buildRunning = false;
    info.buildFinished = true;
    lastUpdatedTaskId.set(info.taskId);
    storeBuildTask(info);
    lastUpdatedTaskId.set(undefined);
  }

  async cancel(): Promise<void> {
    const { info } = this;
    const tokenId = info.cancellableTokenId;
    info.cancellableTokenId = undefined;
    info.buildRunning = false;
    info.buildFinished = true;
    if (tokenId !== undefined) await window.cancelToken(tokenId);
  }

  dispose(): void {
    this.#unsubscribe();
  }

  #createCallbacks(imageName: string) {
    return buildEventCallbacks(text => this.#feed?.write(text), imageName);
  }

  #replay(): void {
    const { buildImageKey, containerImageName } = this.info;
    if (this.#feed && buildImageKey) {
      reattachBuildCallbacks(buildImageKey, this.#createCallbacks(containerImageName));
    }
  }

  #leaveBuild(): void {
    if (this.info.buildImageKey) detachBuildCallbacks(this.info.buildImageKey);
    this.#feed?.clear();
  }
}

/** That of a drive keeps its slash: `C:` alone is the folder in which the application was started. */
function getFolder(path: string): string {
  const [folder = ''] = /^(?:[a-z]:)?\/(?=[^/]*$)|^.*(?=\/)/i.exec(path.replaceAll('\\', '/')) ?? [];
  return folder;
}
