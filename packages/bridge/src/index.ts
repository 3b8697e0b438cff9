/*
 * Opens the bridge and exposes the page's functions on load.
 */
import { openBridge } from '@velkor-desktop/shell/bridge/openBridge';
import { initExposure } from './initExposure.ts';

initExposure(openBridge());
