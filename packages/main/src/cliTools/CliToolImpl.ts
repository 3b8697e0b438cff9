/*
 * Holds the current description of one command-line tool and passes registrations and disposal on
 * to the registry that created it. The getters read from one options object, which updateVersion
 * and uninstall replace as a whole before they fire their events. The registry listens to those
 * events to spread the news.
 */
import type {
  CliTool,
  CliToolInstallationSource,
  CliToolInstaller,
  CliToolOptions,
  CliToolSelectUpdate,
  CliToolUpdate,
  CliToolUpdateOptions,
} from '@velkor-desktop/api';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';
import type { CliToolRegistry } from './CliToolRegistry.ts';

/** A command-line tool, as the extension that looks after it has it. */
export class CliToolImpl implements CliTool {
  readonly id: string;
  readonly state = 'registered';
  #options: CliToolOptions;

  readonly #onDidUpdateVersion = new EventEmitter<string>();
  readonly onDidUpdateVersion = this.#onDidUpdateVersion.event;
  readonly #onDidUninstall = new EventEmitter();
  readonly onDidUninstall = this.#onDidUninstall.event;

  /**
   * Narrowed to the methods used here, and imported as a type alone, so the two modules don't load
   * each other in a circle.
   */
  readonly #registry: Pick<CliToolRegistry, 'registerUpdate' | 'registerInstaller' | 'disposeCliTool'>;

  constructor(
    registry: Pick<CliToolRegistry, 'registerUpdate' | 'registerInstaller' | 'disposeCliTool'>,
    readonly extensionInfo: ExtensionDescriptor,
    options: CliToolOptions,
  ) {
    this.#registry = registry;
    this.#options = { ...options };
    // The extension 'a.b' with a tool named 'kind' gives 'a.b.kind'. The name can't be changed by
    // updateVersion, so the id stays valid for the tool's life.
    this.id = `${extensionInfo.id}.${options.name}`;
  }

  get name(): string {
    return this.#options.name;
  }

  get displayName(): string {
    return this.#options.displayName;
  }

  get markdownDescription(): string {
    return this.#options.markdownDescription;
  }

  /**
   * A frozen copy, so a reader can't swap the tool's images through it.
   */
  get images(): CliTool['images'] {
    return Object.freeze({ ...this.#options.images });
  }

  get version(): string | undefined {
    return this.#options.version;
  }

  get path(): string | undefined {
    return this.#options.path;
  }

  get installationSource(): CliToolInstallationSource | undefined {
    return this.#options.installationSource;
  }

  /**
   * Display name, description, images and path keep their values when the update leaves them out.
   * The installation source doesn't: left out, it becomes undefined, which affects what
   * getCliToolInfos permits.
   */
  updateVersion({ version, installationSource, ...update }: CliToolUpdateOptions): void {
    const {
      displayName = this.displayName,
      markdownDescription = this.markdownDescription,
      images = this.images,
      path = this.path,
    } = update;
    const { name } = this;
    this.#options = { name, displayName, markdownDescription, images, path, version, installationSource };
    // Fired after the options are replaced, so listeners that read the getters see the new values.
    this.#onDidUpdateVersion.fire(version);
  }

  /** The tool has been removed from the machine; it can be installed again. */
  uninstall(): void {
    this.#options = { ...this.#options, version: undefined, path: undefined };
    this.#onDidUninstall.fire();
  }

  registerUpdate(update: CliToolUpdate | CliToolSelectUpdate): Disposable {
    return this.#registry.registerUpdate(this, update);
  }

  registerInstaller(installer: CliToolInstaller): Disposable {
    return this.#registry.registerInstaller(this, installer);
  }

  dispose(): void {
    this.#registry.disposeCliTool(this);
  }
}
