/*
 * Starts the download of remote extensions once the packages are installed.
 */
import { runHere } from './runHere.mjs';

runHere('downloadExtensions/index.mjs');
