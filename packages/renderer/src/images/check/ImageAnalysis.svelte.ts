/*
 * Puts an image before several checkers at once and gathers what they find in one sorted list. The
 * constructor starts a run for each; a run settles the state of its own checker and counts
 * `pendingCount` down, which reaches 0 when the last has ended. All runs share one token, so a
 * single cancel reaches them all.
 */
import type { ImageCheck, ImageCheckerInfo } from '@velkor-desktop/core-api/image-checks';
import { trackUsage } from '../../telemetry/trackUsage.ts';
import { compareResults } from './compareResults.ts';

/** How far a checker has come. */
export interface CheckerProgress {
  info: ImageCheckerInfo;
  state: 'running' | 'success' | 'failed' | 'canceled';
  error?: unknown;
}

export interface CheckResult {
  provider: ImageCheckerInfo;
  check: ImageCheck;
}

/** One run of all checkers over an image. */
export class ImageAnalysis {
  readonly checkers: CheckerProgress[];
  results: readonly CheckResult[] = $state.raw([]);
  pendingCount: number = $state(0);
  isAborted = $state(false);
  /**
   * Kept as a promise, since a constructor can't await. If it rejects, the runs that await it fail
   * with that error.
   */
  readonly #token = window.getCancellableTokenSource();

  constructor(
    private readonly engineId: string,
    private readonly imageId: string,
    checkers: readonly ImageCheckerInfo[],
  ) {
    // The runs have to get the entries of this proxy: changes to the plain objects would not be
    // noticed by what shows them.
    const progress: CheckerProgress[] = $state(checkers.map(info => ({ info, state: 'running' })));
    this.checkers = progress;
    this.pendingCount = progress.length;
    for (const checker of progress) void this.#run(checker);
  }

  async cancel(): Promise<void> {
    if (this.isAborted || this.pendingCount === 0) return;
    this.isAborted = true;
    // Marked before the token is cancelled, so that a checker that rejects because of it isn't
    // taken for a failed one.
    for (const checker of this.checkers) if (checker.state === 'running') checker.state = 'canceled';
    try {
      await window.cancelToken(await this.#token);
      trackUsage('imageCheck.aborted');
    } catch (error: unknown) {
      console.error(`Error canceling the checks of image ${this.imageId}`, error);
    }
  }

  async #run(checker: CheckerProgress): Promise<void> {
    const { id, label } = checker.info;
    // Telemetry keeps no more of an error than its kind.
    let failure: unknown = '';
    try {
      const answer = await window.imageCheck(id, this.engineId, this.imageId, await this.#token);
      if (checker.state === 'running') checker.state = 'success';
      const found = (answer?.checks ?? []).map(check => ({ provider: checker.info, check }));
      // A new array, as raw state only notices being assigned. What a checker still finds after a
      // cancel is added too.
      this.results = [...this.results, ...found].toSorted(compareResults);
    } catch (error: unknown) {
      failure = error;
      // Being stopped is no failure.
      if (checker.state === 'running') {
        checker.state = 'failed';
        checker.error = error;
      }
    }
    this.pendingCount--;
    trackUsage('imageCheck', { provider: label, error: failure });
  }
}
