/*
 * Holds a command-line tool's details and the updater and installer registered on it, as plain
 * fields that a test can read or call. Changes of version and removal write the fields first and
 * then fire the matching event, so listeners find the new state. Disposal is handed to the
 * callback given at construction.
 */
import type {
  CliTool,
  CliToolInstallationSource,
  CliToolInstaller,
  CliToolOptions,
  CliToolSelectUpdate,
  CliToolUpdate,
  CliToolUpdateOptions,
  IconSource,
} from '@velkor-desktop/api';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';

/** A command-line tool, with what the extension has registered on it. */
export class FakeCliTool implements CliTool {
  readonly state = 'registered';
  readonly id: string;
  readonly name: string;
  displayName: string;
  markdownDescription: string;
  images: { icon?: IconSource };
  version: string | undefined;
  path: string | undefined;
  installationSource: CliToolInstallationSource | undefined;
  updater?: CliToolUpdate | CliToolSelectUpdate;
  installer?: CliToolInstaller;

  /**
   * The emitter stays private and only its event is public, so outsiders can listen but not fire.
   * It must stand before the event, as fields are initialised in order.
   */
  readonly #onDidUpdateVersion = new EventEmitter<string>();
  readonly onDidUpdateVersion = this.#onDidUpdateVersion.event;
  readonly #onDidUninstall = new EventEmitter();
  readonly onDidUninstall = this.#onDidUninstall.event;

  constructor(
    readonly extensionInfo: { id: string; label: string },
    options: CliToolOptions,
    private readonly onDispose: () => void,
  ) {
    // Extension velkor-desktop.test with a tool named kind gives velkor-desktop.test.kind.
    this.id = `${extensionInfo.id}.${options.name}`;
    this.name = options.name;
    this.displayName = options.displayName;
    this.markdownDescription = options.markdownDescription;
    this.images = options.images ?? {};
    this.version = options.version;
    this.path = options.path;
    this.installationSource = options.installationSource;
  }

  updateVersion(options: CliToolUpdateOptions): void {
    // The later source wins: an update without an installation source clears the old one, while a
    // path that is left out keeps its value.
    Object.assign(this, { installationSource: undefined }, options);
    this.#onDidUpdateVersion.fire(options.version);
  }

  registerUpdate(update: CliToolUpdate | CliToolSelectUpdate): Disposable {
    this.updater = update;
    return Disposable.create(() => {
      this.updater = undefined;
    });
  }

  registerInstaller(installer: CliToolInstaller): Disposable {
    this.installer = installer;
    return Disposable.create(() => {
      this.installer = undefined;
    });
  }

  /** What the application does once the installer has removed the tool. */
  uninstall(): void {
    // Cleared before the event fires, so a listener that reads the tool sees no version or path.
    this.version = undefined;
    this.path = undefined;
    this.#onDidUninstall.fire();
  }

  dispose(): void {
    this.onDispose();
  }
}
