/*
 * Packs the extension API, with a newly created manifest schema, and then the api folder of the
 * engine's extension into dist, and prints what each packing answers.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { packApi } from '../../packages/extension-api/src/build/packApi.ts';
import { packFolder } from '../../packages/extension-api/src/build/packFolder.ts';
import { createManifestSchema } from '../../packages/main/src/extensions/manifest/writeManifestSchema.ts';
import { root } from '../setup.mjs';

const folder = join(root, 'dist');
// Succeeds where the folder exists, too.
await mkdir(folder, { recursive: true });
console.log(await packApi(folder, createManifestSchema()));
// What the engine's extension offers to others is types as they stand.
console.log(await packFolder(join(root, 'extensions', 'velkor', 'api'), folder));
