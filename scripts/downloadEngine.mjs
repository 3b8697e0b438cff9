/*
 * Starts the download of the engine's installers once the packages are installed.
 */
import { runHere } from './runHere.mjs';

runHere('downloadEngine/index.mjs');
