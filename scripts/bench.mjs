import { runHere } from './runHere.mjs';

await runHere('bench/index.mjs');
