import { readFileSync } from 'node:fs';
import { registerHooks } from 'node:module';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { app } from './electron.ts';

/** Stands for Electron's program. Given the application's folder and arguments; is ready when Electron would be. */
const [, , folder = ''] = process.argv;
const { main } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf-8'));

Object.defineProperty(process.versions, 'electron', { value: '45.0.0' });
const url = import.meta.resolve('./electron.ts');
registerHooks({
  resolve: (specifier, context, next) =>
    specifier === 'electron' ? { url, shortCircuit: true } : next(specifier, context),
});

try {
  await import(pathToFileURL(join(folder, main)).href);
} catch (error) {
  // Electron shows it in a dialog, and goes on.
  console.error('A JavaScript error occurred in the main process', error);
}
app.becomeReady();
// It lives until it is told to quit.
setInterval(() => {}, 2 ** 30);
