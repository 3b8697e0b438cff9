import type { OnboardingInfo, OnboardingStatus } from '../onboarding.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const onboarding = area('onboardingRegistry', {
  listOnboarding: request<[], OnboardingInfo[]>(),
  getOnboarding: request<[extensionId: string], OnboardingInfo | undefined>(),
  /** Without a step the status is the whole workflow's. */
  updateStepState: request<[status: OnboardingStatus, extensionId: string, stepId?: string], void>(),
  resetOnboarding: request<[extensionIds: string[]], void>(),
});
