/*
 * Runs watch.mjs by way of runHere, which installs the packages first.
 */
import { runHere } from './runHere.mjs';

runHere('watch.mjs');
