import type { Application } from '@velkor-desktop/shell/Application';
import type { Host } from '../host/Host.ts';
import { isWindows } from '../host/platform.ts';
import type { AppPlugin } from '../window/AppPlugin.ts';

/** Makes the application the one that opens links of its own protocol. */
export class ProtocolRegistrationPlugin implements AppPlugin {
  constructor(
    private readonly app: Application,
    private readonly host: Host,
    private readonly protocol: string,
  ) {}

  async onReady(): Promise<void> {
    if (!isWindows(this.host)) {
      this.app.setAsDefaultProtocolClient(this.protocol);
      return;
    }
    // The application's folder comes where a start expects it, and nothing in the link after `--` counts as a switch.
    this.app.setAsDefaultProtocolClient(this.protocol, this.host.executable, [this.app.getAppPath(), '--']);
  }

  dispose(): void {}
}
