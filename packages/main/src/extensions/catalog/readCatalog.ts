import type { CatalogExtension } from '@velkor-desktop/core-api/catalog-extension';
import { z } from 'zod';

const version = z
  .object({
    version: z.string(),
    velkorDesktopVersion: z.string().optional(),
    preview: z.boolean().default(false),
    ociUri: z.string(),
    files: z.array(z.object({ assetType: z.string(), data: z.string() })).default([]),
    lastUpdated: z.coerce.date(),
  })
  .strip();

const extension = z.object({
  publisher: z.object({ publisherName: z.string(), displayName: z.string() }),
  extensionName: z.string(),
  displayName: z.string(),
  shortDescription: z.string(),
  categories: z.array(z.string()).default([]),
  keywords: z.array(z.string()).default([]),
  unlisted: z.boolean().default(false),
  versions: z.array(version),
});

const catalog = z.object({ extensions: z.array(z.unknown()).default([]) });

/** Reads the catalog's document. An entry that can't be understood doesn't keep the others from being offered. */
export function readCatalog(document: unknown): CatalogExtension[] {
  return catalog.parse(document).extensions.flatMap(entry => {
    const { data, error } = extension.safeParse(entry);
    if (!data) {
      console.warn(`The catalog has an extension that can't be read: ${z.prettifyError(error)}`);
      return [];
    }
    const { publisher, ...fields } = data;
    return {
      ...fields,
      id: `${publisher.publisherName}.${data.extensionName}`,
      publisherName: publisher.publisherName,
      publisherDisplayName: publisher.displayName,
    };
  });
}
