/*
 * Collects a record for each showing of a step and sends them as one usage event when the run
 * ends. One clock mark serves all steps: the start of a step is the end of the one before, so
 * durations are written late. `restart` has to come first, or the times would count from zero.
 */
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { trackUsage } from '../telemetry/trackUsage.ts';

interface StepRecord {
  /** The place in the workflow and the step's own id, such as "02_install". */
  id: string;
  title: string;
  durationMs: number;
  error?: string;
}

/** Tells how long the steps of a run took, and where it failed or was left. */
export class OnboardingTelemetry {
  #start = 0;
  #stepStart = 0;
  #current: StepRecord | undefined;
  readonly #steps: StepRecord[] = [];

  restart(): void {
    this.#start = this.#stepStart = performance.now();
    this.#current = undefined;
  }

  startStep(index: number, stepId: string, title: string): void {
    const id = telemetryId(index, stepId);
    // Starting the step that is already current goes on with its record, so its time isn't split.
    if (this.#current?.id === id) return;
    this.#saveDuration();
    this.#current = { id, title, durationMs: 0 };
    this.#steps.push(this.#current);
  }

  setStepError(index: number, stepId: string, error: unknown): void {
    const id = telemetryId(index, stepId);
    // After a new try a step can have several records; the error belongs to the latest. A step
    // that was never started gets none.
    const step = this.#steps.findLast(candidate => candidate.id === id);
    if (step) step.error = messageOf(error);
  }

  send(extension: string, skipped: boolean): void {
    // The last step has no successor that would close its record.
    this.#saveDuration();
    // Groups the records by step: one shown twice, for 1200 and 300 ms, gives a count of 2 and the
    // durations [1200, 300]. `errors` keeps the same order, with undefined for a showing without a
    // failure.
    const ids = [...new Set(this.#steps.map(({ id }) => id))];
    const stepsDetails = ids.map(id => {
      const records = this.#steps.filter(step => step.id === id);
      const details = {
        count: records.length,
        durationMs: records.map(({ durationMs }) => durationMs),
        errors: records.map(({ error }) => error),
      };
      return [id, details] as const;
    });
    trackUsage('onboarding', {
      extension,
      skipped,
      steps: this.#steps,
      durationMs: Math.round(performance.now() - this.#start),
      ...(skipped && { skipAtStep: this.#steps.at(-1)?.id }),
      stepsDetails: Object.fromEntries(stepsDetails),
      errors: this.#steps.filter(({ error }) => error).map(({ error, title }) => `${error} [${title}]`),
    });
  }

  #saveDuration(): void {
    const now = performance.now();
    // The record is already in `#steps`, so changing it here also changes what is sent.
    if (this.#current) this.#current.durationMs = Math.round(now - this.#stepStart);
    this.#stepStart = now;
  }
}

function telemetryId(index: number, stepId: string): string {
  // Two digits keep the ids in order when sorted as text, where `10_` would come before `2_`.
  return `${String(index).padStart(2, '0')}_${stepId}`;
}
