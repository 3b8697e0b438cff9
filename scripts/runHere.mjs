import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { endWith } from './endWith.mjs';
import { node, root, setUp } from './setup.mjs';

/** Runs another script of this folder on the application's own Node.js, once everything that it needs is installed. */
export async function runHere(script) {
  await setUp();
  // Some of the TypeScript that scripts import can't run with its types merely left out.
  const flags = ['--experimental-transform-types', '--no-warnings'];
  const args = [...flags, join(root, 'scripts', script), ...process.argv.slice(2)];
  endWith(spawn(node, args, { cwd: root, stdio: 'inherit' }));
}
