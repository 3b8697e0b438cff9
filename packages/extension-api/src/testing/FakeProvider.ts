/*
 * Records what an extension does with a provider, so that a test can read it back from plain
 * properties. Connections go into lists through `listItem`, while factories and other single
 * handlers go through `#set`, which puts them on the object under their own names. Both give back
 * a `Disposable` that undoes the registration. State changes pass through the `update…` methods,
 * which store the value and tell listeners through a private emitter. What concerns others, namely
 * container connections and disposal, goes out through the `events` callbacks given to the
 * constructor.
 */
import type {
  Auditor,
  ContainerProviderConnection,
  ContainerProviderConnectionFactory,
  KubernetesProviderConnection,
  KubernetesProviderConnectionFactory,
  Provider,
  ProviderAutostart,
  ProviderCleanup,
  ProviderDetectionCheck,
  ProviderInformation,
  ProviderInstallation,
  ProviderLifecycle,
  ProviderOptions,
  ProviderStatus,
  ProviderUpdate,
  VmProviderConnection,
  VmProviderConnectionFactory,
} from '@velkor-desktop/api';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { listItem } from './registrations.ts';

/**
 * What a provider reports to its creator. `createBehaviour` turns the first two into events of the
 * API, and the last into removal from the list of providers. `onUnregister` carries no connection,
 * so its receiver learns that one went, but not which.
 */
interface ProviderEvents {
  onRegister(connection: ContainerProviderConnection): void;
  onUnregister(): void;
  onDispose(): void;
}

/** A provider, with all that the extension has registered on it and not taken back. */
export class FakeProvider implements Provider {
  readonly containerConnections: ContainerProviderConnection[] = [];
  readonly kubernetesConnections: KubernetesProviderConnection[] = [];
  readonly vmConnections: VmProviderConnection[] = [];
  containerFactory?: ContainerProviderConnectionFactory;
  kubernetesFactory?: KubernetesProviderConnectionFactory;
  vmFactory?: VmProviderConnectionFactory;
  auditor?: Auditor;
  lifecycle?: ProviderLifecycle;
  installation?: ProviderInstallation;
  update?: ProviderUpdate;
  autostart?: ProviderAutostart;
  cleanup?: ProviderCleanup;

  readonly id: string;
  readonly name: string;
  status: ProviderStatus;
  version: string | undefined;
  detectionChecks: ProviderDetectionCheck[];
  warnings: ProviderInformation[];

  /**
   * Fields are initialised from top to bottom, so an emitter has to stand above the public field
   * that takes its `event`. The emitter stays private: outsiders can listen but not fire.
   */
  readonly #onDidUpdateStatus = new EventEmitter<ProviderStatus>();
  readonly onDidUpdateStatus = this.#onDidUpdateStatus.event;
  readonly #onDidUpdateVersion = new EventEmitter<string>();
  readonly onDidUpdateVersion = this.#onDidUpdateVersion.event;
  readonly #onDidUpdateDetectionChecks = new EventEmitter<ProviderDetectionCheck[]>();
  readonly onDidUpdateDetectionChecks = this.#onDidUpdateDetectionChecks.event;
  readonly #onDidUpdateWarnings = new EventEmitter<ProviderInformation[]>();
  readonly onDidUpdateWarnings = this.#onDidUpdateWarnings.event;

  constructor(
    readonly options: ProviderOptions,
    private readonly events: ProviderEvents,
  ) {
    this.id = options.id;
    this.name = options.name;
    this.status = options.status;
    this.version = options.version;
    // A given array is kept as it is, not copied, until `updateDetectionChecks` puts another in
    // its place.
    this.detectionChecks = options.detectionChecks ?? [];
    this.warnings = options.warnings ?? [];
  }

  get links() {
    return this.options.links ?? [];
  }

  get images() {
    return this.options.images ?? {};
  }

  updateStatus(status: ProviderStatus): void {
    // The event goes out before the field changes, so a synchronous listener that reads `status`
    // still finds the old value and must use its argument for the new one. Setting the present
    // status again fires nothing.
    if (status !== this.status) this.#onDidUpdateStatus.fire(status);
    this.status = status;
  }

  updateVersion(version: string | undefined): void {
    // The event's type is a string, so a version that becomes `undefined` is announced as an empty
    // one, while the field itself holds `undefined`.
    if (version !== this.version) this.#onDidUpdateVersion.fire(version ?? '');
    this.version = version;
  }

  updateDetectionChecks(detectionChecks: ProviderDetectionCheck[]): void {
    this.detectionChecks = detectionChecks;
    // Fires even for the same array, since its contents may have changed. Unlike the status, the
    // new value is already in the field by then.
    this.#onDidUpdateDetectionChecks.fire(detectionChecks);
  }

  updateWarnings(warnings: ProviderInformation[]): void {
    this.warnings = warnings;
    this.#onDidUpdateWarnings.fire(warnings);
  }

  registerContainerProviderConnection(connection: ContainerProviderConnection): Disposable {
    const registration = listItem(this.containerConnections, connection);
    // The connection is listed first, so a listener that asks for all container connections finds
    // the new one among them. Disposal keeps the same order: off the list, then the report.
    this.events.onRegister(connection);
    return Disposable.create(() => {
      registration.dispose();
      this.events.onUnregister();
    });
  }

  registerKubernetesProviderConnection(connection: KubernetesProviderConnection): Disposable {
    return listItem(this.kubernetesConnections, connection);
  }

  registerVmProviderConnection(connection: VmProviderConnection): Disposable {
    return listItem(this.vmConnections, connection);
  }

  setContainerProviderConnectionFactory(
    containerFactory: ContainerProviderConnectionFactory,
    auditor?: Auditor,
  ): Disposable {
    // The `auditor` key is there even without an auditor, so `Object.assign` then overwrites an
    // earlier one with `undefined`.
    return this.#set({ containerFactory, auditor });
  }

  setKubernetesProviderConnectionFactory(
    kubernetesFactory: KubernetesProviderConnectionFactory,
    auditor?: Auditor,
  ): Disposable {
    return this.#set({ kubernetesFactory, auditor });
  }

  setVmProviderConnectionFactory(vmFactory: VmProviderConnectionFactory, auditor?: Auditor): Disposable {
    return this.#set({ vmFactory, auditor });
  }

  registerLifecycle(lifecycle: ProviderLifecycle): Disposable {
    return this.#set({ lifecycle });
  }

  registerInstallation(installation: ProviderInstallation): Disposable {
    return this.#set({ installation });
  }

  registerUpdate(update: ProviderUpdate): Disposable {
    return this.#set({ update });
  }

  registerAutostart(autostart: ProviderAutostart): Disposable {
    return this.#set({ autostart });
  }

  registerCleanup(cleanup: ProviderCleanup): Disposable {
    return this.#set({ cleanup });
  }

  /**
   * Leaves the registrations in place and just tells the creator, which takes the provider off its
   * list.
   */
  dispose(): void {
    this.events.onDispose();
  }

  /**
   * The keys of `registered` must be names of this class's fields, as they are used both to assign
   * and to delete. After `registerUpdate(update)` the field `update` is set; disposing the result
   * deletes it, and it reads as `undefined` again.
   */
  #set(registered: Partial<FakeProvider>): Disposable {
    Object.assign(this, registered);
    return Disposable.create(() => {
      for (const name of Object.keys(registered)) Reflect.deleteProperty(this, name);
    });
  }
}
