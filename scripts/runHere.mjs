import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { endWith } from './endWith.mjs';
import { installPackages, node, root } from './setup.mjs';

/** Runs another script of this folder on the application's own Node.js, once the packages are installed. */
export function runHere(script, ...options) {
  installPackages();
  // Some of the TypeScript that scripts import can't run with its types merely left out.
  const flags = ['--experimental-transform-types', '--no-warnings'];
  const args = [...flags, join(root, 'scripts', script), ...options, ...process.argv.slice(2)];
  endWith(() => spawn(node, args, { cwd: root, stdio: 'inherit' }));
}
