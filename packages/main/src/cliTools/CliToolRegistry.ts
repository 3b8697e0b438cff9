/*
 * Holds the tools by id and, apart from them, the handlers that update and install them.
 * Extensions create tools and register handlers through the tool object; users' actions come in
 * with an id, which is resolved to the current tool and then to its handler. Each change is told
 * both to the page side through apiSender and, where the tool itself changed, to listeners of
 * onDidCliToolsChange.
 */
import type {
  CliToolInfo as CliToolDescription,
  CliToolInstaller,
  CliToolOptions,
  CliToolSelectUpdate,
  CliToolUpdate,
  Logger,
} from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { CliToolInfo } from '@velkor-desktop/core-api/cli-tool-info';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';
import { inject, injectable } from 'inversify';
import { CliToolImpl } from './CliToolImpl.ts';

type Updater = CliToolUpdate | CliToolSelectUpdate;

/** Keeps the command-line tools that extensions look after, and has them update and install these for the user. */
@injectable()
export class CliToolRegistry {
  readonly #tools = new Map<string, CliToolImpl>();
  // By the tool itself: one that has taken another's id has handlers of its own.
  readonly #updaters = new Map<CliToolImpl, Updater>();
  readonly #installers = new Map<CliToolImpl, CliToolInstaller>();

  readonly #onDidCliToolsChange = new EventEmitter();
  readonly onDidCliToolsChange = this.#onDidCliToolsChange.event;

  constructor(@inject(ApiSenderType) private readonly apiSender: ApiSender) {}

  createCliTool(extension: ExtensionDescriptor, options: CliToolOptions): CliToolImpl {
    const tool = new CliToolImpl(this, extension, options);
    // A tool with the same id takes the place of the earlier one. The earlier object and its
    // handlers live on until it is disposed, but can't be reached by id any more.
    this.#tools.set(tool.id, tool);
    this.apiSender.send('cli-tool-create');
    this.#onDidCliToolsChange.fire();
    const tellOfChange = (): void => {
      this.#onDidCliToolsChange.fire();
      this.apiSender.send('cli-tool-change', tool.id);
    };
    tool.onDidUpdateVersion(tellOfChange);
    tool.onDidUninstall(tellOfChange);
    return tool;
  }

  registerUpdate(tool: CliToolImpl, updater: Updater): Disposable {
    return this.#register(this.#updaters, tool, updater);
  }

  registerInstaller(tool: CliToolImpl, installer: CliToolInstaller): Disposable {
    return this.#register(this.#installers, tool, installer);
  }

  /**
   * One handler per tool and kind: a later registration replaces the earlier.
   */
  #register<Handler>(handlers: Map<CliToolImpl, Handler>, tool: CliToolImpl, handler: Handler): Disposable {
    handlers.set(tool, handler);
    this.apiSender.send('cli-tool-change', tool.id);
    return Disposable.create(() => {
      // Disposing a registration that has been replaced must not remove its successor. If A is
      // followed by B, disposing A finds B here and stops.
      if (handlers.get(tool) !== handler) return;
      handlers.delete(tool);
      this.apiSender.send('cli-tool-change', tool.id);
    });
  }

  disposeCliTool(tool: CliToolImpl): void {
    this.#updaters.delete(tool);
    this.#installers.delete(tool);
    // The handlers above belong to this very object and can go in any case. The id may have passed
    // to a newer tool, which then stays listed, and no removal is sent.
    if (this.#tools.get(tool.id) !== tool) return;
    this.#tools.delete(tool.id);
    this.#onDidCliToolsChange.fire();
    this.apiSender.send('cli-tool-remove', tool.id);
  }

  /**
   * Resolves without doing anything when the tool or its updater is unknown. Errors of the updater
   * reach the caller.
   */
  async updateCliTool(id: string, logger: Logger): Promise<void> {
    await this.#handlerOf(this.#updaters, id)?.doUpdate(logger);
  }

  async installCliTool(id: string, logger: Logger): Promise<void> {
    await this.#handlerOf(this.#installers, id)?.doInstall(logger);
  }

  async uninstallCliTool(id: string, logger: Logger): Promise<void> {
    // Looked up before the wait, so that the tool whose installer ran is marked as removed even if
    // its id changes hands meanwhile.
    const tool = this.#tools.get(id);
    const installer = this.#handlerOf(this.#installers, id);
    if (!installer) return;
    await installer.doUninstall(logger);
    // Not reached when doUninstall rejects, so version and path stay as they were.
    tool?.uninstall();
  }

  async selectCliToolVersionToUpdate(id: string): Promise<string> {
    const updater = this.#handlerOf(this.#updaters, id);
    // An updater with a fixed version has nothing to select, so it gets the same error as a
    // missing one.
    if (!updater || this.isUpdaterToPredefinedVersion(updater)) {
      throw new Error(`No updater registered for ${id}`);
    }
    return updater.selectVersion();
  }

  async selectCliToolVersionToInstall(id: string, latest = true): Promise<string> {
    const installer = this.#handlerOf(this.#installers, id);
    if (!installer) throw new Error(`No installer registered for ${id}`);
    return installer.selectVersion(latest);
  }

  /** Whether there is only one version to update to, so that nothing has to be selected. */
  isUpdaterToPredefinedVersion(updater: Updater): updater is CliToolUpdate {
    return Boolean(updater.version);
  }

  /**
   * Updating needs the source to be 'extension', while installing is ruled out just for
   * 'external'. A tool with both handlers and no source yet can therefore be installed but not
   * updated.
   */
  getCliToolInfos(): CliToolInfo[] {
    return [...this.#tools.values()].map(tool => {
      const { installationSource } = tool;
      const updater = this.#updaters.get(tool);
      return {
        id: tool.id,
        name: tool.name,
        displayName: tool.displayName,
        description: tool.markdownDescription,
        state: tool.state,
        images: tool.images,
        extensionInfo: tool.extensionInfo,
        version: tool.version,
        path: tool.path,
        newVersion: updater?.version,
        canUpdate: updater !== undefined && installationSource === 'extension',
        canInstall: this.#installers.has(tool) && installationSource !== 'external',
      };
    });
  }

  getCliTool(id: string): CliToolDescription | undefined {
    const tool = this.#tools.get(id);
    return tool && describe(tool);
  }

  getCliTools(): CliToolDescription[] {
    return [...this.#tools.values()].map(describe);
  }

  /**
   * Going through the current tool keeps handlers of a replaced one out of reach, though they may
   * still be in the map.
   */
  #handlerOf<Handler>(handlers: Map<CliToolImpl, Handler>, id: string): Handler | undefined {
    const tool = this.#tools.get(id);
    return tool && handlers.get(tool);
  }
}

/**
 * Reduces the extension to its id and label, where getCliToolInfos passes on the full descriptor.
 */
function describe(tool: CliToolImpl): CliToolDescription {
  const { id, name, displayName, markdownDescription, images, version, path, extensionInfo } = tool;
  const { id: extensionId, label } = extensionInfo;
  return {
    id,
    name,
    displayName,
    markdownDescription,
    images,
    version,
    path,
    extensionInfo: { id: extensionId, label },
  };
}
