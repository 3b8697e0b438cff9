/*
 * Tells whether at least one onboarding of an extension has an `enablement` condition that holds
 * in the given context.
 */
import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { OnboardingInfo } from '@velkor-desktop/core-api/onboarding';
import { evaluateWhen } from '../context/evaluateWhen.ts';
import { resolveOnboardingKeys } from '../context/resolveOnboardingKeys.ts';

/** Whether the extension has a set-up to lead through now. */
export function isOnboardingEnabled(
  onboardings: readonly OnboardingInfo[],
  extensionId: string,
  context: ContextValues,
): boolean {
  // The keys are resolved for the extension before the condition is evaluated; without an
  // onboarding the result is false.
  return onboardings.some(
    ({ extension, enablement }) =>
      extension === extensionId && evaluateWhen(resolveOnboardingKeys(enablement, extension), context),
  );
}
