import { runHere } from './runHere.mjs';

await runHere('watch.mjs');
