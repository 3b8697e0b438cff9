/*
 * Turns a document of unknown shape into catalog extensions, in two stages. The outer object has
 * to fit, or the call throws; its entries are then checked one by one, and a bad one is dropped
 * with a warning.
 */
import type { CatalogExtension } from '@velkor-desktop/core-api/catalog-extension';
import { z } from 'zod';

/** A field that may be left out may be `null`, too. */
function optional<Value, Absent>(schema: z.ZodType<Value>, absent: Absent) {
  // `??` replaces just `null` and `undefined`, so a stored `false` or empty string survives.
  return schema.nullish().transform(value => value ?? absent);
}

/**
 * One version that doesn't fit, for instance with a date that can't be parsed, makes its whole
 * extension fail.
 */
const version = z
  .object({
    version: z.string(),
    velkorDesktopVersion: optional(z.string(), undefined),
    preview: optional(z.boolean(), false),
    ociUri: z.string(),
    files: optional(z.array(z.object({ assetType: z.string(), data: z.string() })), []),
    lastUpdated: z.coerce.date(),
  })
  .strip();

const extension = z.object({
  publisher: z.object({ publisherName: z.string(), displayName: z.string() }),
  extensionName: z.string(),
  displayName: z.string(),
  shortDescription: z.string(),
  categories: optional(z.array(z.string()), []),
  keywords: optional(z.array(z.string()), []),
  unlisted: optional(z.boolean(), false),
  versions: z.array(version),
});

/**
 * The entries stay `unknown` here; with the full schema one bad entry would fail the whole
 * document.
 */
const catalog = z.object({ extensions: optional(z.array(z.unknown()), []) });

/** Reads the catalog's document. An entry that can't be understood doesn't keep the others from being offered. */
export function readCatalog(document: unknown): CatalogExtension[] {
  return catalog.parse(document).extensions.flatMap(entry => {
    const { data, error } = extension.safeParse(entry);
    if (!data) {
      console.warn(`The catalog has an extension that can't be read: ${z.prettifyError(error)}`);
      return [];
    }
    // Publisher `acme` and name `tools` give the id `acme.tools`.
    const { publisher, ...fields } = data;
    return {
      ...fields,
      id: `${publisher.publisherName}.${data.extensionName}`,
      publisherName: publisher.publisherName,
      publisherDisplayName: publisher.displayName,
    };
  });
}
