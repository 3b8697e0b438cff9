/*
 * Fills placeholders in a text in two passes, the extension's own onboarding values first and
 * general context values second, so a general placeholder inside an inserted onboarding value is
 * still filled.
 */
import type { ContextValues } from '@velkor-desktop/core-api/context-values';

const ONBOARDING_VALUE = /\$\{onboardingContext:(.+?)\}/g;
const VALUE = /\$\{onContext:(.+?)\}/g;

/** Puts in what the context has; a placeholder without a value stays as it is. */
export function replaceContextPlaceholders(
  text: string,
  extensionId: string,
  context?: ContextValues,
): string {
  const withOwnValues = replacePlaceholders(ONBOARDING_VALUE, text, key =>
    context?.getValue(`${extensionId}.onboarding.${key}`),
  );
  return replacePlaceholders(VALUE, withOwnValues, key => context?.getValue(key));
}

export function replacePlaceholders(
  pattern: RegExp,
  text: string,
  getValue: (key: string) => unknown,
): string {
  // A callback's result goes in literally, so dollar signs in a value have no special meaning.
  return text.replace(pattern, (placeholder, key: string) => {
    const value = getValue(key);
    if (value === undefined) return placeholder;
    // null and false are values too, and come out as those words.
    return typeof value === 'string' ? value : JSON.stringify(value);
  });
}
