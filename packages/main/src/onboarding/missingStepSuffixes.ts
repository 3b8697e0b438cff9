import type { OnboardingStep } from '@velkor-desktop/core-api/onboarding';

/** By convention a step's id ends with what the step is: what to tell the author where it doesn't. */
export function missingStepSuffixes({ id, command, component, state }: OnboardingStep): string[] {
  const kinds = [
    { applies: Boolean(command || component), suffix: 'Command', what: 'that defines a command' },
    { applies: state === 'failed', suffix: 'Failure', what: "that has a 'failed' state" },
    { applies: state === 'completed', suffix: 'Success', what: "that has a 'completed' state" },
  ].filter(({ applies }) => applies);
  if (kinds.length === 0) {
    kinds.push({ applies: true, suffix: 'View', what: 'that is neither a Command, Failure or Success step' });
  }
  return kinds
    .filter(({ suffix }) => !id.endsWith(suffix))
    .map(({ suffix, what }) => `Missing suffix '${suffix}' for the step '${id}' ${what}`);
}
