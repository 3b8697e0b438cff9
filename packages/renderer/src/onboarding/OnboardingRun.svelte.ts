/*
 * Walks the user through onboarding workflows, one step at a time. Changes of the context, ended
 * commands and the user's clicks all become transitions in one queue, and each looks at the state
 * only when its turn comes. A transition completes or skips steps, then searches from the first
 * workflow for a step without a status whose clause holds. When none is left, the run sends its
 * telemetry and leaves.
 */
import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { OnboardingInfo, OnboardingStatus, OnboardingStep } from '@velkor-desktop/core-api/onboarding';
import { evaluateWhen } from '../context/evaluateWhen.ts';
import { resolveOnboardingKeys } from '../context/resolveOnboardingKeys.ts';
import type { CommandCallback } from '../markdown/markdownClickHandler.ts';
import { context } from '../stores/context.ts';
import { isStepCompleted, type ShownStep } from './isStepCompleted.ts';
import { OnboardingTelemetry } from './OnboardingTelemetry.ts';

/** Leads through the steps of some workflows, from the first one on. */
export class OnboardingRun {
  /**
   * Raw, so that the step here is the same object as in `workflows`: statuses are written to it
   * and it is compared by identity, which the proxies of a deep state would break.
   */
  current = $state.raw<ShownStep>();

  /**
   * A count, not a flag, as several commands can run at once.
   */
  #runningCommands = $state(0);
  #context: ContextValues | undefined;
  #isStarted = false;
  #isOver = false;
  #lastTransition = Promise.resolve();
  /**
   * Commands that have ended since the last change of step. Clearing it keeps an earlier `install`
   * from completing a later step that waits for the same command.
   */
  readonly #executedCommands = new Set<string>();
  readonly #telemetry = new OnboardingTelemetry();

  /** @param leave is called when no step is left, and when the user skips all of them */
  constructor(
    readonly workflows: readonly OnboardingInfo[],
    private readonly leave: () => void,
  ) {}

  /** Goes on by what the extensions note in the context, until the returned function is called. */
  follow(): () => void {
    const unsubscribe = context.subscribe(values => {
      this.#context = values;
      // Chosen when the turn comes: a second change queued behind the start finds the run started
      // and only checks.
      void this.#transition(() => (this.#isStarted ? this.#check() : this.#start()));
    });
    return () => {
      this.#isOver = true;
      unsubscribe();
    };
  }

  get isBusy(): boolean {
    return this.#runningCommands > 0;
  }

  /** The user completes a step that waits for nothing. */
  get isCompletedByUser(): boolean {
    // Also true while no step is shown, which is why `next` checks for one itself.
    return !this.current?.step.completionEvents?.length;
  }

  async next(): Promise<void> {
    const asked = this.current;
    if (!asked || !this.isCompletedByUser) return;
    await this.#transition(async () => {
      // After a double click the second transition finds another step shown and does nothing,
      // rather than completing a step the user hasn't seen.
      if (this.current === asked) await this.#complete(asked);
    });
  }

  /** Starts the current workflow again. */
  async tryAgain(): Promise<void> {
    await this.#transition(async () => {
      if (!this.current) return;
      await this.#resetOnboardings([this.current.workflow]);
      this.#executedCommands.clear();
      await this.#showNext();
    });
  }

  async skipWorkflow(): Promise<void> {
    const asked = this.current?.workflow;
    await this.#transition(async () => {
      // A second click that waited in the queue must not skip the following workflow too.
      if (!asked || this.current?.workflow !== asked) return;
      // Steps completed before become skipped as well. The workflow itself gets no status from
      // this, but #showNext passes over it since none of its steps is open.
      for (const step of asked.steps) await this.#setStepStatus(asked, step, 'skipped');
      this.#executedCommands.clear();
      await this.#showNext();
    });
  }

  async skipAll(): Promise<void> {
    await this.#transition(async () => {
      // The run ends even if the reset fails; #transition then logs the failure.
      try {
        await this.#resetOnboardings(this.workflows);
      } finally {
        this.#end(true);
      }
    });
  }

  /**
   * An arrow function, so that it keeps `this` when handed on as a callback. Each 'starting' needs
   * exactly one 'successful' or 'failed' after it, or `isBusy` stays wrong.
   */
  readonly followCommand: CommandCallback = (command, state, value) => {
    if (state === 'starting') {
      this.#runningCommands++;
      return;
    }
    this.#runningCommands--;
    // A failed command counts as well: a step waiting for `onCommand:install` has to end so that a
    // later step can tell of the failure.
    this.#executedCommands.add(command);
    if (state === 'failed') console.error(`The command ${command} of the onboarding failed`, value);
    void this.#transition(() => this.#check());
  };

  /** One after the other: of two changes of the context at once, each would complete the step and run the next command. */
  #transition(change: () => Promise<void>): Promise<void> {
    // The catch ends each link, so a failure doesn't block the transitions after it. A change must
    // never wait for another transition, as that one waits for the change to end.
    this.#lastTransition = this.#lastTransition
      .then(() => (this.#isOver ? undefined : change()))
      .catch((error: unknown) => console.warn(messageOf(error)));
    return this.#lastTransition;
  }

  async #start(): Promise<void> {
    this.#isStarted = true;
    this.#telemetry.restart();
    // Statuses and notes of an earlier run would otherwise hide steps or complete them at once.
    await this.#resetOnboardings(this.workflows);
    await this.#showNext();
  }

  async #check(): Promise<void> {
    const { current } = this;
    if (current && isStepCompleted(current, this.#executedCommands, this.#context))
      await this.#complete(current);
  }

  async #complete({ workflow, step }: ShownStep): Promise<void> {
    await this.#setStepStatus(workflow, step, 'completed');
    this.#executedCommands.clear();
    await this.#showNext();
  }

  async #showNext(): Promise<void> {
    for (const workflow of this.workflows.filter(({ status }) => !status)) {
      for (const [index, step] of workflow.steps.entries()) {
        if (step.status) continue;
        if (evaluateWhen(resolveOnboardingKeys(step.when ?? '', workflow.extension), this.#context)) {
          this.#telemetry.startStep(index, step.id, step.title);
          this.current = { workflow, step };
          // Not waited for: what the step waits for can happen before its command has ended.
          if (step.command) void this.#runCommand(step.command, index, step.id);
          return;
        }
        // The status stays: a later change of the context doesn't bring the step back, only a
        // reset does.
        await this.#setStepStatus(workflow, step, 'skipped');
      }
    }
    this.#end(false);
  }

  async #runCommand(command: string, index: number, stepId: string): Promise<void> {
    this.followCommand(command, 'starting');
    try {
      this.followCommand(command, 'successful', await window.executeCommand(command));
    } catch (error: unknown) {
      // The index and id are those from the command's start, as another step may be shown by now.
      this.#telemetry.setStepError(index, stepId, error);
      this.followCommand(command, 'failed', error);
    }
  }

  async #setStepStatus(
    workflow: OnboardingInfo,
    step: OnboardingStep,
    status: OnboardingStatus,
  ): Promise<void> {
    // Comes first, so that a step keeps its old status if this call fails.
    await window.updateStepState(status, workflow.extension, step.id);
    step.status = status;
    // The last step with the state `completed` decides, not the last step of all. In `install`,
    // `success` (completed), `failure` (failed), completing `success` completes the workflow.
    const last = workflow.steps.findLast(({ state }) => state === 'completed');
    if (status !== 'completed' || step !== last) return;
    await window.updateStepState(status, workflow.extension);
    workflow.status = status;
  }

  async #resetOnboardings(workflows: readonly OnboardingInfo[]): Promise<void> {
    await window.resetOnboarding(workflows.map(({ extension }) => extension));
    for (const workflow of workflows) {
      for (const target of [workflow, ...workflow.steps]) delete target.status;
      // Takes away notes such as `acme.tool.onboarding.isReady`.
      context.removeValues(`${workflow.extension}.onboarding`);
    }
  }

  #end(isSkipped: boolean): void {
    // Transitions still in the queue do nothing from here on, so the telemetry isn't sent twice.
    this.#isOver = true;
    this.#telemetry.send(this.workflows.map(({ extension }) => extension).join(','), isSkipped);
    this.leave();
  }
}
