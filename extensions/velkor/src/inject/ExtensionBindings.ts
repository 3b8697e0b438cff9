/*
 * Builds the object graph for one activation by hand: init() constructs the services in the order
 * of their dependencies, passes each what it needs through its constructor, and returns those that
 * the caller works with. The platform decides what exists, so some services are undefined outside
 * Windows or macOS. What has to be ended goes through #own() into a shared list, which dispose()
 * later empties. The caller is expected to run init() once, since another run would make a second
 * set of services beside the first.
 */
import { join } from 'node:path';
import {
  type ExtensionContext,
  env,
  type Provider,
  type ProviderCleanup,
  type TelemetryLogger,
} from '@velkor-desktop/api';
import { removeWindowsMachines } from '../cleanup/removeWindowsMachines.ts';
import { stopMacProcesses } from '../cleanup/stopMacProcesses.ts';
import { VelkorCleanup } from '../cleanup/VelkorCleanup.ts';
import { DarwinSocketCompatibility } from '../compatibility/DarwinSocketCompatibility.ts';
import type { SocketCompatibility } from '../compatibility/SocketCompatibility.ts';
import { VelkorConfigurationImpl } from '../configuration/VelkorConfigurationImpl.ts';
import { VelkorBinary } from '../engine/VelkorBinary.ts';
import type { Installer } from '../installer/Installer.ts';
import { MacOSInstaller } from '../installer/MacOSInstaller.ts';
import { UpdateOffer } from '../installer/UpdateOffer.ts';
import { VelkorInstall } from '../installer/VelkorInstall.ts';
import { VelkorWindowsLegacyInstaller } from '../installer/VelkorWindowsLegacyInstaller.ts';
import { WinInstaller } from '../installer/WinInstaller.ts';
import { DefaultMachineCheck } from '../machines/DefaultMachineCheck.ts';
import { MachineAutostart } from '../machines/MachineAutostart.ts';
import { MachineConnections } from '../machines/MachineConnections.ts';
import { MachineCreation } from '../machines/MachineCreation.ts';
import { MachineMonitor } from '../machines/MachineMonitor.ts';
import { MachineOperations } from '../machines/MachineOperations.ts';
import { VelkorMachines } from '../machines/VelkorMachines.ts';
import { ExtensionNotifications } from '../notifications/ExtensionNotifications.ts';
import { OnboardingCommands } from '../onboarding/OnboardingCommands.ts';
import { UnsupportedMachines } from '../onboarding/UnsupportedMachines.ts';
import { WinPlatform } from '../platforms/WinPlatform.ts';
import { HyperVPrep } from '../platforms/windows/HyperVPrep.ts';
import { WSLVelkorVersionNotification } from '../platforms/windows/WSLVelkorVersionNotification.ts';
import { VelkorProvider } from '../provider/VelkorProvider.ts';
import { VelkorRemoteConnections } from '../remote/VelkorRemoteConnections.ts';
import { RosettaProvisioner } from '../rosetta/RosettaProvisioner.ts';
import { MachineTelemetry } from '../telemetry/MachineTelemetry.ts';

/** What one activation of the extension works with. */
export interface ExtensionServices {
  readonly provider: Provider;
  readonly velkorBinary: VelkorBinary;
  readonly winPlatform: WinPlatform;
  /** On Windows only, like the notification. */
  readonly hyperVPrep: HyperVPrep | undefined;
  /**
   * Undefined on macOS and Linux, so callers have to check before use.
   */
  readonly wslNotification: WSLVelkorVersionNotification | undefined;
  readonly velkorMachines: VelkorMachines;
  readonly velkorConfiguration: VelkorConfigurationImpl;
  readonly extensionNotifications: ExtensionNotifications;
  readonly velkorRemoteConnections: VelkorRemoteConnections;
  readonly velkorInstall: VelkorInstall;
  /** None on Linux, where the engine belongs to the system. */
  readonly providerCleanup: ProviderCleanup | undefined;
  readonly updateOffer: UpdateOffer;
  readonly machineCreation: MachineCreation;
  readonly machineMonitor: MachineMonitor;
  readonly machineAutostart: MachineAutostart;
  readonly onboardingCommands: OnboardingCommands;
  /** On macOS only. */
  readonly socketCompatibility: SocketCompatibility | undefined;
}

/** Makes the extension's services, each once and with those that it needs, and ends them in the same order. */
export class ExtensionBindings {
  /**
   * Filled in the order of creation, which is also the order of disposal. On Linux it gets four
   * entries: the binary, the provider's wrapper, the update offer and the machine connections.
   * Windows adds the version listener, the Hyper-V preparation, the WSL notification and the
   * legacy installer.
   */
  readonly #owned: { dispose(): void }[] = [];

  constructor(
    private readonly extensionContext: ExtensionContext,
    private readonly telemetryLogger: TelemetryLogger,
  ) {}

  /**
   * Services enter the list as they are made, so when a step throws, dispose() still ends those
   * that came before it.
   */
  async init(): Promise<ExtensionServices> {
    const { extensionContext, telemetryLogger } = this;
    const velkorBinary = this.#own(new VelkorBinary());
    velkorBinary.init();
    const velkorProvider = this.#own(new VelkorProvider(velkorBinary));
    // Has to finish before the next line, which takes the provider out of the wrapper. Nearly all
    // that follows is built around that provider.
    await velkorProvider.init();
    const { provider } = velkorProvider;
    // Where the application updates the engine: before all others who listen, and then ask for its version.
    if (!env.isLinux) this.#own(provider.onDidUpdateVersion(() => velkorBinary.invalidate()));

    // Made ahead of the Windows platform, which takes it as an argument.
    const hyperVPrep = env.isWindows
      ? this.#own(new HyperVPrep(provider, velkorBinary, telemetryLogger))
      : undefined;
    // Made on every system, because the machine services below require one; outside Windows it
    // gets no Hyper-V preparation.
    const winPlatform = new WinPlatform(extensionContext, telemetryLogger, velkorBinary, hyperVPrep);
    // Shares the version check that the Windows platform holds, and so can't be made before it.
    const wslNotification = env.isWindows
      ? this.#own(new WSLVelkorVersionNotification(provider, velkorBinary, winPlatform.wslVelkorVersionCheck))
      : undefined;
    const velkorMachines = new VelkorMachines(velkorBinary, winPlatform);
    // Needs the machines, and is itself needed by the notifications on the next line, which get
    // undefined outside macOS.
    const socketCompatibility = env.isMac ? new DarwinSocketCompatibility(velkorMachines) : undefined;
    const extensionNotifications = new ExtensionNotifications(telemetryLogger, socketCompatibility);
    const velkorConfiguration = new VelkorConfigurationImpl(extensionContext, velkorMachines);
    const rosettaProvisioner = new RosettaProvisioner(velkorConfiguration);
    const velkorRemoteConnections = new VelkorRemoteConnections(extensionContext, provider);

    const assetsFolder = join(extensionContext.extensionUri.fsPath, 'assets');
    // One object with two users: the installation below gets it, and so does the caller through
    // the returned services.
    const providerCleanup = createProviderCleanup();
    // On Linux both the installer and the cleanup are undefined here. On Windows, evaluating the
    // arguments also puts the legacy installer into the list of owned services, ahead of the
    // update offer.
    const velkorInstall = new VelkorInstall(
      extensionContext,
      velkorBinary,
      velkorMachines,
      this.#createInstaller(assetsFolder, winPlatform),
      providerCleanup,
    );
    const updateOffer = this.#own(
      new UpdateOffer(provider, velkorBinary, velkorInstall, extensionNotifications),
    );

    const telemetry = new MachineTelemetry(telemetryLogger, velkorBinary);
    const machineCreation = new MachineCreation(
      velkorBinary,
      winPlatform,
      velkorConfiguration,
      rosettaProvisioner,
      extensionNotifications,
      telemetry,
      assetsFolder,
    );
    // Stays inside the graph: the caller reaches it only through the connections and the
    // autostart, which share this one instance.
    const machineOperations = new MachineOperations(
      provider,
      velkorBinary,
      winPlatform,
      velkorMachines,
      rosettaProvisioner,
      machineCreation,
      telemetry,
    );
    const machineConnections = this.#own(
      new MachineConnections(provider, velkorBinary, velkorMachines, machineOperations),
    );
    // Not owned, so dispose() doesn't end it; whoever uses the returned monitor is responsible for
    // that. It works on the same connections object as the autostart.
    const machineMonitor = new MachineMonitor(
      provider,
      velkorBinary,
      velkorMachines,
      machineConnections,
      velkorRemoteConnections,
      extensionNotifications,
      new DefaultMachineCheck(),
    );
    const machineAutostart = new MachineAutostart(
      provider,
      velkorMachines,
      machineMonitor,
      machineConnections,
      machineOperations,
    );
    const onboardingCommands = new OnboardingCommands(
      provider,
      velkorBinary,
      velkorInstall,
      velkorMachines,
      new UnsupportedMachines(velkorBinary, velkorMachines, extensionNotifications),
      telemetryLogger,
    );
    // Leaves out what only other services use, such as the telemetry, the machine operations and
    // the connections.
    return {
      provider,
      velkorBinary,
      winPlatform,
      hyperVPrep,
      wslNotification,
      velkorMachines,
      velkorConfiguration,
      extensionNotifications,
      velkorRemoteConnections,
      velkorInstall,
      providerCleanup,
      updateOffer,
      machineCreation,
      machineMonitor,
      machineAutostart,
      onboardingCommands,
      socketCompatibility,
    };
  }

  /**
   * Takes the entries out of the list before it ends them, so a second call has nothing to do.
   */
  dispose(): void {
    for (const service of this.#owned.splice(0)) service.dispose();
  }

  /**
   * Chooses by platform: macOS gets its own installer, Windows one that builds on the legacy
   * installer, and any other system none. The legacy installer is owned and initialized here,
   * before the Windows installer receives it.
   */
  #createInstaller(assetsFolder: string, winPlatform: WinPlatform): Installer | undefined {
    if (env.isMac) return new MacOSInstaller(assetsFolder);
    if (!env.isWindows) return undefined;
    const legacyInstaller = this.#own(new VelkorWindowsLegacyInstaller(this.telemetryLogger));
    legacyInstaller.init();
    return new WinInstaller(assetsFolder, winPlatform, legacyInstaller);
  }

  /**
   * Returns what it was given with its exact type, so a construction can be wrapped where it
   * stands. A bare event subscription fits too, since dispose() is all that is asked for.
   */
  #own<Service extends { dispose(): void }>(service: Service): Service {
    this.#owned.push(service);
    return service;
  }
}

/**
 * Hands over the platform's function without calling it; nothing is stopped or removed while the
 * services are being made.
 */
function createProviderCleanup(): ProviderCleanup | undefined {
  if (env.isLinux) return undefined;
  return new VelkorCleanup(env.isMac ? stopMacProcesses : removeWindowsMachines);
}
