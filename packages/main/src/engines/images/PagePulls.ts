/*
 * Runs a pull as a task and sends its progress to the page under the caller id that the page
 * chose. A map holds the latest pull for each id, and a pull compares itself with that entry
 * before it sends or cleans up.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { images } from '@velkor-desktop/core-api/bridge/images';
import type { SendToPage } from '../../ipc/SendToPage.ts';
import type { CancellationTokenRegistry } from '../../tasks/CancellationTokenRegistry.ts';
import { createAbortControllerOnCancellationToken } from '../../tasks/createAbortControllerOnCancellationToken.ts';
import type { TaskManager } from '../../tasks/TaskManager.ts';
import type { ImageOperations } from './ImageOperations.ts';
import { pullInTask } from './pullInTask.ts';

type PullHandler = HandlersOf<typeof images>['pullImage'];

/** The pulls that the page follows, by its caller ids. */
export class PagePulls {
  /**
   * Two pulls of the same image still differ here, as each `Symbol(name)` is unique.
   */
  readonly #pulls = new Map<number, symbol>();

  constructor(
    private readonly send: SendToPage,
    private readonly images: Pick<ImageOperations, 'pullImage'>,
    private readonly taskManager: Pick<TaskManager, 'createTask'>,
    private readonly cancellationTokenRegistry: CancellationTokenRegistry,
  ) {}

  readonly open: PullHandler = async (connection, name, callerId, platform, cancellationTokenSourceId) => {
    const abortController = createAbortControllerOnCancellationToken(
      this.cancellationTokenRegistry,
      cancellationTokenSourceId,
    );
    // A page that has been loaded anew counts its callers from the start again: the pull before then goes on without one.
    const pull = Symbol(name);
    // Takes the id over from an earlier pull. If pull A runs under id 1 and B starts under 1, A
    // goes on but is no longer current.
    this.#pulls.set(callerId, pull);
    const isCurrent = (): boolean => this.#pulls.get(callerId) === pull;
    try {
      await pullInTask(
        this.taskManager,
        name,
        { cancellable: cancellationTokenSourceId !== undefined, cancellationTokenSourceId },
        () =>
          this.images.pullImage(
            connection,
            name,
            progress => {
              if (isCurrent()) this.send(images.replyChannel('pullImage', 'onData'), callerId, progress);
            },
            platform,
            abortController,
          ),
        abortController?.signal,
      );
    } finally {
      // Checked first, as an older pull that ends later would otherwise remove the entry of the
      // newer one and silence its progress.
      if (isCurrent()) this.#pulls.delete(callerId);
    }
  };
}
