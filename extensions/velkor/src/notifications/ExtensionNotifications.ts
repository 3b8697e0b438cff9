import { env, type TelemetryLogger } from '@velkor-desktop/api';
import type { SocketCompatibility } from '../compatibility/SocketCompatibility.ts';

/** The cards with which the extension asks for the user's attention. */
export class ExtensionNotifications {
  /** Off while an update replaces the engine. */
  shouldNotifySetup = true;

  constructor(
    readonly telemetryLogger: TelemetryLogger,
    readonly socketCompatibility?: SocketCompatibility,
  ) {}

  /** Offers to set the engine up; once until the card is withdrawn. */
  notifySetupVelkor(): void {}

  notifySetupVelkorNotLinux(): void {
    if (!env.isLinux) this.notifySetupVelkor();
  }

  disposeNotification(): void {}

  async checkMacSocket(): Promise<void> {}
}
