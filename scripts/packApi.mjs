import { runHere } from './runHere.mjs';

await runHere('packApi/index.mjs');
