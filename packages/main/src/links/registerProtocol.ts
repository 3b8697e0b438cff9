import type { Application } from '@velkor-desktop/shell/Application';
import type { Host } from '../host/Host.ts';
import { isWindows } from '../host/platform.ts';

/** Makes the application the one that opens links of its own protocol. */
export function registerProtocol(app: Application, host: Host, protocol: string): void {
  if (!isWindows(host)) {
    app.setAsDefaultProtocolClient(protocol);
    return;
  }
  // The application's folder comes where a start expects it, and nothing in the link after `--` counts as a switch.
  app.setAsDefaultProtocolClient(protocol, host.executable, [app.getAppPath(), '--']);
}
