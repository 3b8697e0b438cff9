/*
 * Gives extensions the shared configuration registry for reading settings and hearing of changes;
 * the extension itself plays no part, so all get the same view.
 */
import type { ConfigurationNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createConfiguration(
  _extension: AnalyzedExtension,
  { configurationRegistry }: Pick<ApiServices, 'configurationRegistry'>,
): ConfigurationNamespace {
  return {
    getConfiguration: (section, scope) => configurationRegistry.getConfiguration(section, scope),
    onDidChangeConfiguration: configurationRegistry.onDidChangeConfigurationAPI,
  };
}
