/*
 * Starts the packing of the API once the packages are installed.
 */
import { runHere } from './runHere.mjs';

runHere('packApi/index.mjs');
