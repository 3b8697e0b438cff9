import { runHere } from './runHere.mjs';
import { setUpBrowser, setUpOwnEngine } from './setup.mjs';

setUpBrowser();
setUpOwnEngine();
runHere('bench/index.mjs');
