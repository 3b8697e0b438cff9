import { runHere } from './runHere.mjs';
import { setUpBrowser } from './setup.mjs';

setUpBrowser();
runHere('bench/index.mjs');
