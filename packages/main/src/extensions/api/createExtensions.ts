/*
 * Gives an extension its view of the other activated extensions. Lookups are forwarded to
 * activatedExtensions at call time, while its change event is handed over as it stands.
 */
import type { ExtensionsNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';

export function createExtensions(
  _extension: AnalyzedExtension,
  { activatedExtensions }: Pick<ApiServices, 'activatedExtensions'>,
): ExtensionsNamespace {
  return {
    getExtension: id => activatedExtensions.getExposedExtension(id),
    // A getter, so that each read lists the extensions activated by then, not those at creation.
    get all() {
      return activatedExtensions.getAllExposedExtensions();
    },
    onDidChange: activatedExtensions.onDidChange,
  };
}
