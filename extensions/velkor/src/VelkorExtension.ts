/*
 * Puts the services together and runs them from activation to deactivation. activate registers
 * what the application needs at once, and leaves the engines, the installation, the credentials
 * and the certificates to #start, which runs them side by side. An abort signal ends the repeated
 * work, and a promise holds back autostart and the monitoring of machines until the provider has
 * been looked at once. What is registered through #own ends with the extension's subscriptions.
 */
import {
  type ContainerProviderConnectionFactory,
  commands,
  type ExtensionContext,
  env,
} from '@velkor-desktop/api';
import { repeat } from './async/repeat.ts';
import { CertificateDetectionService } from './certificates/CertificateDetectionService.ts';
import { VelkorCertificateSync } from './certificates/VelkorCertificateSync.ts';
import { CompatibilityCommands } from './compatibility/CompatibilityCommands.ts';
import { RegistrySetup } from './credentials/RegistrySetup.ts';
import { ExtensionBindings, type ExtensionServices } from './inject/ExtensionBindings.ts';
import type { MachineCreation } from './machines/MachineCreation.ts';
import { MachineFormAuditor } from './machines/MachineFormAuditor.ts';
import { NativeEngine } from './native/NativeEngine.ts';
import { ProviderMonitor } from './provider/ProviderMonitor.ts';

/**
 * In milliseconds, as is DAY: eight seconds.
 */
const PAUSE_BETWEEN_INSTALLATION_CHECKS = 8000;
const DAY = 24 * 60 * 60 * 1000;

/** One activation of the extension, from its start to its end. */
export class VelkorExtension {
  /**
   * Can't be taken back once aborted, so each activation needs a new VelkorExtension.
   */
  readonly #stop = new AbortController();
  /** Resolved once the system's own engine is connected, if there is one. The page shows engines in the order in which they come. */
  readonly #nativeEngine = Promise.withResolvers<void>();
  readonly #telemetryLogger = env.createTelemetryLogger();
  readonly #bindings: ExtensionBindings;
  /**
   * Missing until init has succeeded, and #credentials until #start has run. deactivate may come
   * before either.
   */
  #services: ExtensionServices | undefined;
  #credentials: RegistrySetup | undefined;

  constructor(private readonly extensionContext: ExtensionContext) {
    this.#bindings = new ExtensionBindings(extensionContext, this.#telemetryLogger);
  }

  /** Does what the application waits for; the rest goes on behind it. */
  async activate(): Promise<void> {
    const services = await this.#bindings.init();
    this.#services = services;
    const { provider, velkorConfiguration, machineAutostart } = services;
    await velkorConfiguration.init();
    this.#own(
      provider.registerAutostart({
        start: async (logger, autostartContext) => {
          // Autostart may be asked for before the engines have been looked at. The wait ends even
          // if that first look fails.
          await this.#nativeEngine.promise;
          await machineAutostart.start(logger, autostartContext);
        },
      }),
    );
    if (services.providerCleanup) this.#own(provider.registerCleanup(services.providerCleanup));
    this.#registerCommands(services);
    // On Linux no form for new machines is offered.
    if (!env.isLinux) this.#setConnectionFactory(services);
    // Lets activate return first, so that the application doesn't wait for any of this.
    setImmediate(() => this.#start(services));
  }

  async deactivate(): Promise<void> {
    // Comes first, so that the repeated work gets the signal before the steps below are waited
    // for.
    this.#stop.abort();
    console.log('stopping velkor extension');
    try {
      this.#services?.velkorRemoteConnections.stop();
      await this.#credentials?.stop();
      await this.#services?.machineAutostart.stopAutoStartedMachine();
    } finally {
      // Comes last, since the steps above still use the services, but also when one of them fails.
      this.#bindings.dispose();
    }
  }

  /** Where one part fails, the others still work. */
  #start(services: ExtensionServices): void {
    // The extension may have been deactivated between activate and this turn of the event loop.
    if (this.#stop.signal.aborted) return;
    const { extensionContext } = this;
    const { velkorMachines, velkorConfiguration, hyperVPrep, wslNotification } = services;
    runInBackground('engines', this.#monitorEngines(services));
    runInBackground('installation', this.#offerInstallation(services));
    runInBackground('machine settings', velkorMachines.calcVelkorMachineSetting());
    if (hyperVPrep) runInBackground('Hyper-V', hyperVPrep.init());
    if (wslNotification) runInBackground('WSL', wslNotification.init());
    // Kept in a field, because deactivate has to stop it.
    this.#credentials = new RegistrySetup(velkorConfiguration.registryConfiguration);
    runInBackground('credentials', this.#credentials.setup(extensionContext));
    runInBackground('certificates', this.#detectCertificates());
  }

  #registerCommands(services: ExtensionServices): void {
    const { velkorMachines, onboardingCommands, socketCompatibility, extensionNotifications } = services;
    this.#own(onboardingCommands.register());
    // There only on some platforms: the tests expect its commands on macOS.
    if (socketCompatibility) {
      extensionNotifications.setupNotificationMacVelkor();
      new CompatibilityCommands(socketCompatibility, this.#telemetryLogger).register();
    }
    const { velkorMachinesStatuses, velkorMachinesInfo } = velkorMachines;
    const certificateSync = new VelkorCertificateSync(velkorMachinesStatuses, velkorMachinesInfo);
    this.#own(
      commands.registerCommand('velkor.synchronizeCertificates', () => certificateSync.synchronizeAll()),
    );
  }

  #setConnectionFactory(services: ExtensionServices): void {
    const { provider, machineCreation, machineMonitor, velkorMachines } = services;
    // The machines are looked at again after a failed creation, too. The caller still gets the
    // failure, as `finally` passes it on.
    const create = (...form: Parameters<MachineCreation['createMachine']>) =>
      machineCreation.createMachine(...form).finally(() => machineMonitor.updateSoon());
    const factory: ContainerProviderConnectionFactory = {
      // Setting up the first machine is a creation with an empty form.
      initialize: () => create({}),
      create,
      creationDisplayName: 'Velkor machine',
    };
    this.#own(
      provider.setContainerProviderConnectionFactory(factory, new MachineFormAuditor(velkorMachines)),
    );
  }

  async #offerInstallation({ provider, velkorInstall, updateOffer }: ExtensionServices): Promise<void> {
    // Ends the offer of updates as well, which comes last in this method.
    if (!velkorInstall.isAbleToInstall()) return;
    const checks = velkorInstall.getInstallChecks();
    // One after the other, and before the registration: preflightChecks hands out these same
    // objects without waiting. A check that fails here ends the offer.
    for (const check of checks) await check.init?.();
    this.#own(
      provider.registerInstallation({
        install: () => velkorInstall.doInstallVelkor(provider),
        preflightChecks: () => checks,
      }),
    );
    await updateOffer.initCheckAndRegisterUpdate();
  }

  async #monitorEngines(services: ExtensionServices): Promise<void> {
    const { provider, velkorBinary, extensionNotifications, velkorRemoteConnections, machineMonitor } =
      services;
    const { signal } = this.#stop;
    // Elsewhere it stays undefined, and the calls with `native?.` below do nothing.
    const native = env.isLinux ? this.#own(new NativeEngine(provider, signal)) : undefined;
    const reportFailure = (error: unknown): void => {
      console.error('Error while initializing default linux', error);
    };
    // Failures of the native engine are caught here and in `update`, so that they don't keep the
    // provider from being updated.
    const monitor = new ProviderMonitor(provider, velkorBinary, extensionNotifications, async isInstalled => {
      await native?.initDefaultLinux(isInstalled).catch(reportFailure);
    });
    const update = async () => {
      // Before the provider's update, because the promise resolved after it tells others that the
      // native engine has had its turn.
      await native?.connect().catch(reportFailure);
      // Resolves after the first round, failed or not. In later rounds it has no effect, as a
      // promise settles only once.
      await monitor.updateProvider().finally(this.#nativeEngine.resolve);
    };
    // Not waited for, since it goes on until the signal: the lines below would otherwise not be
    // reached while the extension runs.
    void repeat(update, PAUSE_BETWEEN_INSTALLATION_CHECKS, signal);
    await this.#nativeEngine.promise;
    try {
      await velkorRemoteConnections.start();
    } finally {
      // The machines are monitored even if the remote connections can't be started.
      await machineMonitor.monitorMachines(signal);
    }
  }

  async #detectCertificates(): Promise<void> {
    const service = new CertificateDetectionService(this.#telemetryLogger, { enableTelemetry: true });
    // Catches its failures, so that one failed detection is only a warning and doesn't reach
    // `repeat`.
    const detect = async () => {
      try {
        await service.detectCustomCertificates();
      } catch (error: unknown) {
        console.warn(`Can't detect custom registry certificates: ${error}`);
      }
    };
    await repeat(detect, DAY, this.#stop.signal);
  }

  /**
   * Returns what it is given, so that an object can be created, handed over and kept in one
   * expression, as the native engine is.
   */
  #own<Owned extends { dispose(): void }>(owned: Owned): Owned {
    this.extensionContext.subscriptions.push(owned);
    return owned;
  }
}

/**
 * Returns at once. The subject tells in the log which of the parts running side by side has
 * failed.
 */
function runInBackground(subject: string, work: Promise<void>): void {
  work.catch((error: unknown) => {
    console.error(`Error starting the Velkor extension: ${subject}`, error);
  });
}
