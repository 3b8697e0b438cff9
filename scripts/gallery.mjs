/*
 * Serves the gallery's Vite configuration; further command-line options go to Vite.
 */
import { runHere } from './runHere.mjs';

runHere('../node_modules/vite/bin/vite.js', '--config', 'packages/ui/gallery/vite.config.ts');
