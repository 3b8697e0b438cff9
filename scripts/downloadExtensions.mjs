import { runHere } from './runHere.mjs';

await runHere('downloadExtensions/index.mjs');
