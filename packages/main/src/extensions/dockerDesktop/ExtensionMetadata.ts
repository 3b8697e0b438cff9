import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '@velkor-desktop/system/replaceFile';
import { z } from 'zod';
import { isInside } from '../../files/isInside.ts';

const text = z.string().optional();

/** The part of a Docker Desktop extension's `metadata.json` that counts here; the rest stays in the file. */
const ExtensionMetadataSchema = z.looseObject({
  name: text,
  /** The id in the catalog. */
  extensionId: text,
  description: text,
  publisher: text,
  version: text,
  icon: text,
  /** The pages, by their ids. */
  ui: z
    .record(z.string(), z.looseObject({ title: z.string(), root: z.string(), src: z.string() }))
    .optional(),
  /** The backend. */
  vm: z
    .looseObject({
      composefile: text,
      /** In place of a compose file with one service. */
      image: text,
      exposes: z.looseObject({ socket: text }).optional(),
    })
    .optional(),
  host: z
    .looseObject({
      /** By platform: `darwin`, `linux` and `windows`. */
      binaries: z.array(z.record(z.string(), z.array(z.looseObject({ path: z.string() })))).optional(),
    })
    .optional(),
});

export type ExtensionMetadata = z.infer<typeof ExtensionMetadataSchema>;

export const METADATA_FILE = 'metadata.json';

export async function loadMetadata(folder: string): Promise<ExtensionMetadata> {
  const path = join(folder, METADATA_FILE);
  if (!existsSync(path)) throw new Error(`Invalid path : ${path}`);
  const { data, error } = ExtensionMetadataSchema.safeParse(JSON.parse(await readFile(path, 'utf-8')));
  if (data) return data;
  throw new Error(`Invalid metadata in ${path}:\n${z.prettifyError(error)}`);
}

export async function saveMetadata(folder: string, metadata: ExtensionMetadata): Promise<void> {
  await replaceFile(join(folder, METADATA_FILE), JSON.stringify(metadata, undefined, 2));
}

/** By which the application knows the extension. */
export function identifierOf({ extensionId, name }: ExtensionMetadata): string {
  const id = extensionId || name;
  if (!id) throw new Error('Invalid metadata: the extension has no name');
  return id;
}

/** The files that the extension consists of, beside its metadata, and the programs that it has for a platform. */
export function listFiles(
  { icon, ui = {}, vm, host }: ExtensionMetadata,
  platform: NodeJS.Platform,
): { files: string[]; programs: string[] } {
  const files = [icon, ...Object.values(ui).map(({ root }) => root), vm?.composefile];
  const name = platform === 'win32' ? 'windows' : platform;
  return {
    files: [...new Set(files)].filter(path => path !== undefined),
    programs: (host?.binaries ?? []).flatMap(binary => (binary[name] ?? []).map(({ path }) => path)),
  };
}

/** A file of the extension: paths count from its folder, also those that begin with a slash. */
export function resolveIn(folder: string, ...path: string[]): string {
  const resolved = join(folder, ...path);
  if (isInside(folder, resolved)) return resolved;
  throw new Error(`Invalid metadata: the path ${join(...path)} leads out of the extension's folder`);
}
