/*
 * Hands the command line's arguments and the parsed product.json to the download of remote
 * extensions; a failure prints its message and ends with code 1.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { downloadRemoteExtensions } from '../../packages/main/src/extensions/remote/downloadRemoteExtensions.ts';
import { root } from '../setup.mjs';

const product = JSON.parse(readFileSync(join(root, 'packages/main/src/product/product.json'), 'utf-8'));
try {
  await downloadRemoteExtensions(process.argv.slice(2), product);
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}
