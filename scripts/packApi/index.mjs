import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { packApi } from '../../packages/extension-api/src/build/packApi.ts';
import { createManifestSchema } from '../../packages/main/src/extensions/manifest/writeManifestSchema.ts';
import { root } from '../setup.mjs';

const folder = join(root, 'dist');
await mkdir(folder, { recursive: true });
console.log(await packApi(folder, createManifestSchema()));
