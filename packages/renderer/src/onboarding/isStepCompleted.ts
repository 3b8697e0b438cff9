import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { OnboardingInfo, OnboardingStep } from '@velkor-desktop/core-api/onboarding';
import { evaluateWhen } from '../context/evaluateWhen.ts';
import { resolveOnboardingKeys } from '../context/resolveOnboardingKeys.ts';

const COMMAND = 'onCommand:';
const OWN_VALUE = /^!*onboardingContext:/;

export interface ShownStep {
  workflow: OnboardingInfo;
  step: OnboardingStep;
}

/** Whether all that the step waits for has happened. One that waits for nothing is completed by the user. */
export function isStepCompleted(
  { workflow, step }: ShownStep,
  executedCommands: ReadonlySet<string>,
  context?: ContextValues,
): boolean {
  if (!step.completionEvents) return false;
  return step.completionEvents.every(event => {
    if (event.startsWith(COMMAND)) return executedCommands.has(event.slice(COMMAND.length));
    return OWN_VALUE.test(event) && evaluateWhen(resolveOnboardingKeys(event, workflow.extension), context);
  });
}
