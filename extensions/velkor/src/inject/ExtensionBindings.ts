import type { ExtensionContext, TelemetryLogger } from '@velkor-desktop/api';
import type { SocketCompatibility } from '../compatibility/SocketCompatibility.ts';
import { VelkorConfigurationImpl } from '../configuration/VelkorConfigurationImpl.ts';
import { VelkorBinary } from '../engine/VelkorBinary.ts';
import { VelkorMachines } from '../machines/VelkorMachines.ts';
import { ExtensionNotifications } from '../notifications/ExtensionNotifications.ts';
import { WinPlatform } from '../platforms/WinPlatform.ts';
import { VelkorProvider } from '../provider/VelkorProvider.ts';

/** What one activation of the extension works with. */
export interface ExtensionServices {
  readonly extensionContext: ExtensionContext;
  readonly telemetryLogger: TelemetryLogger;
  readonly velkorBinary: VelkorBinary;
  readonly winPlatform: WinPlatform;
  readonly velkorMachines: VelkorMachines;
  readonly velkorConfiguration: VelkorConfigurationImpl;
  readonly velkorProvider: VelkorProvider;
  readonly extensionNotifications: ExtensionNotifications;
  /** On macOS only. */
  readonly socketCompatibility: SocketCompatibility | undefined;
}

/** Makes the extension's services, each once and with those that it needs, and ends them in the same order. */
export class ExtensionBindings {
  readonly #owned: { dispose(): void }[] = [];

  constructor(
    private readonly extensionContext: ExtensionContext,
    private readonly telemetryLogger: TelemetryLogger,
  ) {}

  async init(): Promise<ExtensionServices> {
    const { extensionContext, telemetryLogger } = this;
    const socketCompatibility = undefined;
    const velkorBinary = this.#own(new VelkorBinary());
    velkorBinary.init();
    const winPlatform = new WinPlatform();
    const velkorMachines = new VelkorMachines(velkorBinary, winPlatform);
    const velkorProvider = this.#own(new VelkorProvider(velkorBinary));
    await velkorProvider.init();
    return {
      extensionContext,
      telemetryLogger,
      velkorBinary,
      winPlatform,
      velkorMachines,
      velkorConfiguration: new VelkorConfigurationImpl(extensionContext, velkorMachines),
      velkorProvider,
      extensionNotifications: new ExtensionNotifications(telemetryLogger, socketCompatibility),
      socketCompatibility,
    };
  }

  dispose(): void {
    for (const service of this.#owned.splice(0)) service.dispose();
  }

  #own<Service extends { dispose(): void }>(service: Service): Service {
    this.#owned.push(service);
    return service;
  }
}
