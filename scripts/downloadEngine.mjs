import { runHere } from './runHere.mjs';

await runHere('downloadEngine/index.mjs');
