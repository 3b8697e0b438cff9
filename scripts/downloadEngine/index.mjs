/*
 * Downloads the engine's installers into the assets folder of its extension, by two JSON files of
 * that extension whose addresses are filled in first.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { downloadBinaries } from '../../extensions/velkor/src/download/downloadBinaries.ts';
import { fillInAddresses } from '../build/fillInAddresses.mjs';
import { root } from '../setup.mjs';

const extension = join(root, 'extensions', 'velkor');
const read = path => JSON.parse(fillInAddresses(readFileSync(join(extension, path), 'utf-8')));
if (process.platform === 'linux') console.log('On Linux the engine has no installer to download.');
try {
  await downloadBinaries(read('src/installer/velkor.json'), read('package.json').product, {
    system: process.platform,
    folder: join(extension, 'assets'),
    githubToken: process.env.GITHUB_TOKEN,
    airgapSupport: Boolean(process.env.AIRGAP_DOWNLOAD),
  });
} catch (error) {
  console.error(`The engine's installers can't be downloaded: ${error.message}`);
  // Unlike process.exit, this lets pending output finish; runHere's process then ends with the
  // same code.
  process.exitCode = 1;
}
