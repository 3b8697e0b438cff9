import { readFile } from 'node:fs/promises';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { z } from 'zod';
import { errorCode } from '../../errors/errorCode.ts';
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

/** As `kubectl get` writes several objects. */
const manifestList = z.object({ kind: z.literal('List'), items: z.array(z.unknown()) });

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

/** Without the empty documents. */
export async function loadManifestsFromYAML(text: string): Promise<unknown[]> {
  const documents = (await readYamlDocuments(text)).filter(Boolean);
  return documents.flatMap(document => manifestList.safeParse(document).data?.items ?? [document]);
}

export async function loadManifestsFromFile(path: string): Promise<unknown[]> {
  try {
    return await loadManifestsFromYAML(await readFile(path, 'utf-8'));
  } catch (error: unknown) {
    if (errorCode(error) === 'ENOENT') throw new Error(`File ${path} does not exist`);
    throw new Error(`File ${path} can't be read: ${messageOf(error)}`, { cause: error });
  }
}

export function hasKind(given: unknown): boolean {
  return z.looseObject({ kind: z.string().min(1) }).safeParse(given).success;
}
