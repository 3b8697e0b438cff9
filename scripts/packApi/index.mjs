import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { packApi } from '../../packages/extension-api/src/build/packApi.ts';
import { root } from '../setup.mjs';

const folder = join(root, 'dist');
await mkdir(folder, { recursive: true });
console.log(await packApi(folder));
