/** A clause of an onboarding names its own values "onboardingContext:key"; the context has them under the extension's id. */
export function resolveOnboardingKeys(expression: string, extensionId: string): string {
  return expression.replaceAll('onboardingContext:', () => `${extensionId}.onboarding.`);
}
