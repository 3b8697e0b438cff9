/*
 * Gives the registry to the page requests as what answers the onboarding bridge; it keeps no state
 * itself.
 */
import { onboarding } from '@velkor-desktop/core-api/bridge/onboarding';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { OnboardingRegistry } from './OnboardingRegistry.ts';

export function handleOnboardingRequests(
  requests: PageRequests,
  onboardingRegistry: OnboardingRegistry,
): void {
  requests.answer(onboarding, onboardingRegistry);
}
