import type { BridgeHost } from './BridgeHost.ts';
import { BrowserBridgeHost } from './BrowserBridgeHost.ts';
import { bridgeConnection } from './bridgeConnection.ts';
import { ElectronBridgeHost } from './ElectronBridgeHost.ts';

/** A name that a bundler doesn't follow: Electron gives the module to the script when it runs. */
const ELECTRON = ['electron'].join();

/**
 * The shell that runs this bridge script. Called once, at the script's start.
 *
 * A bridge script is one classic script file, the same for every shell: bundle it as an `iife` library. It runs in a script
 * context of its own, which has the page's document but none of its variables; only `publish` reaches these.
 */
export function openBridge(): BridgeHost {
  const connection = bridgeConnection();
  return connection ? new BrowserBridgeHost(connection) : new ElectronBridgeHost(require(ELECTRON));
}
