/*
 * Sets up for measurements first, then hands the benchmarks to `runHere`.
 */
import { runHere } from './runHere.mjs';
import { setUpForMeasurements } from './setup.mjs';

setUpForMeasurements();
runHere('bench/index.mjs');
