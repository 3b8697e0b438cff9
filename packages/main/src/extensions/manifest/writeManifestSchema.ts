/*
 * Turns the zod schema for extension manifests into a JSON Schema file, for importers and as a
 * script. The writer settles the path, creates its folder, builds the schema and writes it. As a
 * script it takes the process's arguments and working directory, and a failure is printed and
 * gives exit code 1.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, isAbsolute, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { z } from 'zod';
import { ExtensionManifestSchema } from './ExtensionManifest.ts';

const PACKAGE_JSON_SCHEMA = 'https://json.schemastore.org/package.json';

/** The rules for manifests in the form that editors check a `package.json` with. */
export function createManifestSchema(): object {
  // `$schema` is taken out so that it stands at the root of the combined document instead of
  // inside the second branch of `allOf`.
  const { $schema, ...manifest } = z.toJSONSchema(ExtensionManifestSchema, {
    target: 'draft-7',
    io: 'input',
  });
  return {
    $schema,
    title: 'Velkor Desktop Extension Manifest',
    description: 'Schema for Velkor Desktop extension package.json files',
    allOf: [{ $ref: PACKAGE_JSON_SCHEMA }, manifest],
  };
}

/** Writes the schema where `--output` says, or into the current folder. Answers the file's path. */
export async function writeManifestSchema(args: string[], currentFolder: string): Promise<string> {
  const { values } = parseArgs({ args, options: { output: { type: 'string' } } });
  // The default applies only when the option is absent; an empty text gets to the check below.
  const { output = resolve(currentFolder, 'schemas', 'extension-schema.json') } = values;
  if (!output) throw new Error('--output must be a non-empty string path');
  if (!isAbsolute(output)) throw new Error('the output path should be absolute');
  await mkdir(dirname(output), { recursive: true });
  await writeFile(output, `${JSON.stringify(createManifestSchema(), undefined, 2)}\n`);
  return output;
}

if (import.meta.main) {
  try {
    const path = await writeManifestSchema(process.argv.slice(2), process.cwd());
    console.log(`Extension schema written to ${path}`);
  } catch (error: unknown) {
    console.error(error);
    process.exitCode = 1;
  }
}
