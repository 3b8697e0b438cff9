/*
 * Sets values in the one context that extensions share, prefixing keys of certain scopes.
 */
import type { ContextNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

const OWN_SCOPES: readonly unknown[] = ['onboarding', 'DockerCompatibility'];

export function createContext(
  { id }: AnalyzedExtension,
  { contextRegistry }: Pick<ApiServices, 'contextRegistry'>,
): ContextNamespace {
  return {
    // For acme.sample, key 'done' in scope 'onboarding' becomes 'acme.sample.onboarding.done';
    // with another scope or none it stays 'done'.
    setValue: (key, value, scope) =>
      contextRegistry.setValue(OWN_SCOPES.includes(scope) ? `${id}.${scope}.${key}` : key, value),
  };
}
