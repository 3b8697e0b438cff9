/*
 * Lets an extension create command-line tools that go when it stops, with their icon embedded from
 * its folder, and look up those of the registry.
 */
import type { CliNamespace } from '@velkor-desktop/api';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { embedImage } from '../embedImage.ts';
import type { ApiServices } from './ApiServices.ts';

export function createCli(
  extension: AnalyzedExtension,
  { cliToolRegistry }: Pick<ApiServices, 'cliToolRegistry'>,
): CliNamespace {
  return {
    createCliTool: ({ images, ...options }) =>
      extension.own(
        cliToolRegistry.createCliTool(extension.descriptor, {
          ...options,
          images: images && { icon: embedImage(images.icon, extension.path) },
        }),
      ),
    getCliTool: id => cliToolRegistry.getCliTool(id),
    // A getter, because a plain property would freeze the list as it was when the API was made.
    get all() {
      return cliToolRegistry.getCliTools();
    },
    onDidChange: cliToolRegistry.onDidCliToolsChange,
  };
}
