import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import { z } from 'zod';
import { readYamlDocuments } from '../../files/readYamlDocuments.ts';

/** The cluster sets them itself. */
const SERVER_FIELDS = ['resourceVersion', 'uid', 'selfLink', 'creationTimestamp', 'managedFields'] as const;
type ServerFields = { [Field in (typeof SERVER_FIELDS)[number]]?: unknown };

/** YAML takes `on` for a boolean, and `2026` for a number. */
const name = z.union([z.string().min(1), z.number(), z.boolean()]);

/** What has a kind and a name, or wants to get one. The rest can be anything: the cluster refuses what is wrong. */
export const manifest = z.looseObject({
  apiVersion: z
    .unknown()
    .optional()
    .transform(version => String(version ?? 'v1')),
  kind: z.string().min(1),
  metadata: z.looseObject({
    name: name.optional(),
    generateName: z.string().optional(),
    uid: z.unknown().optional(),
    namespace: z.unknown().optional(),
    annotations: z.unknown().optional(),
  }),
  status: z.unknown().optional(),
});

/** Several objects, as `kubectl get` writes them, or as the API does: that gives their kind only to the list. */
const manifestList = z.object({
  apiVersion: z.unknown().optional(),
  kind: z.string(),
  items: z.array(z.looseObject({})),
});

export type Manifest = z.infer<typeof manifest>;

/** Fails before anything is done when one can't be brought to a cluster. */
export function readManifests(manifests: readonly unknown[], isNew: boolean): Manifest[] {
  return manifests.map((given, index) => {
    const place = manifests.length > 1 ? `Object ${index + 1} of ${manifests.length}` : 'The object';
    if (!hasKind(given)) throw new Error(`${place} has no "kind".`);
    const { data } = manifest.safeParse(given);
    if (data?.metadata.name !== undefined) return data;
    if (!data?.metadata.generateName) throw new Error(`${place} has no name in its "metadata".`);
    if (isNew) return data;
    throw new Error(
      `${place} has a "generateName", so that it would be another one each time it is applied. Please give it a "name".`,
    );
  });
}

export function withoutServerFields<Given extends { metadata?: ServerFields }>(given: Given): Given {
  const metadata = { ...given.metadata };
  for (const field of SERVER_FIELDS) delete metadata[field];
  return { ...given, metadata };
}

/**
 * Without the empty documents.
 * @param refusesRounding not for an object's text that the application has shown: its numbers may be rounded already
 */
export async function loadManifestsFromYAML(text: string, refusesRounding = false): Promise<unknown[]> {
  const documents = (await readYamlDocuments(text, refusesRounding)).filter(Boolean);
  return documents.flatMap(document => {
    const { data: list } = manifestList.safeParse(document);
    if (!list) return [document];
    const type = { apiVersion: list.apiVersion, kind: list.kind.replace(/List$/, '') };
    return list.items.map(item => ({ ...type, ...item }));
  });
}

export async function loadManifestsFromFile(path: string): Promise<unknown[]> {
  try {
    const text = await readFileIfThere(path);
    if (text !== undefined) return await loadManifestsFromYAML(text, true);
  } catch (error: unknown) {
    throw new Error(`File ${path} can't be read: ${messageOf(error)}`, { cause: error });
  }
  throw new Error(`File ${path} does not exist`);
}

export function hasKind(given: unknown): boolean {
  return z.looseObject({ kind: z.string().min(1) }).safeParse(given).success;
}
