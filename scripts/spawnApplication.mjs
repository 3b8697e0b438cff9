import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { findElectron, node, root } from './setup.mjs';

/** Starts the built application: in Electron when its binary is installed, else on Node.js with the installed browser. */
export function spawnApplication(...args) {
  const electron = findElectron();
  return electron
    ? spawn(electron, [root, ...args], { stdio: 'inherit' })
    : spawn(node, ['--enable-source-maps', join(root, 'dist', 'main', 'index.js'), ...args], {
        stdio: 'inherit',
      });
}
