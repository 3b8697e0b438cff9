import { setImmediate as nextTurn } from 'node:timers/promises';
import { isAutoUpdatable } from '@velkor-desktop/core-api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { inject, injectable } from 'inversify';
import { KeyedQueue } from '../async/KeyedQueue.ts';
import { Certificates } from '../certificates/Certificates.ts';
import { createHttpModuleOverrides } from '../proxy/createHttpModuleOverrides.ts';
import { ProxyService } from '../proxy/ProxyService.ts';
import { Telemetry } from '../telemetry/Telemetry.ts';
import { ActivatedExtensions } from './ActivatedExtensions.ts';
import type { AnalyzedExtension, ExtensionFolder } from './AnalyzedExtension.ts';
import { ExtensionApiFactory } from './api/ExtensionApiFactory.ts';
import { ExtensionDiscovery } from './discovery/ExtensionDiscovery.ts';
import { ExtensionAnalyzer } from './ExtensionAnalyzer.ts';
import { ExtensionContributor } from './ExtensionContributor.ts';
import { ExtensionRunner } from './ExtensionRunner.ts';
import { ExtensionSettings } from './ExtensionSettings.ts';
import { inDependencyOrder } from './inDependencyOrder.ts';
import { ModuleLoader } from './ModuleLoader.ts';
import { getModuleRuntime } from './ModuleRuntime.ts';
import { toExtensionInfo } from './toExtensionInfo.ts';

/** Loads, starts, stops and removes extensions. */
@injectable()
export class ExtensionLoader {
  /** In the order in which they were loaded, whether they run or not. */
  readonly #analyzedExtensions = new Map<string, AnalyzedExtension>();
  readonly #moduleLoader = new ModuleLoader(getModuleRuntime(), this.#analyzedExtensions);
  /** No extension is stopped while it starts, or started twice at a time. */
  readonly #queue = new KeyedQueue();
  /** Loading code keeps the process busy, so the page gets its answers after each extension. */
  #lastTurn = Promise.resolve();
  #isDisposed = false;

  readonly #onDidLoadExtension = new EventEmitter<AnalyzedExtension>();
  /** It is known from now on, whether or not it starts. */
  readonly onDidLoadExtension = this.#onDidLoadExtension.event;
  readonly #onDidStopExtension = new EventEmitter<string>();
  /** The user has stopped or removed it. */
  readonly onDidStopExtension = this.#onDidStopExtension.event;
  readonly #onDidRemoveExtension = new EventEmitter<string>();
  readonly onDidRemoveExtension = this.#onDidRemoveExtension.event;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(ExtensionAnalyzer) private readonly extensionAnalyzer: ExtensionAnalyzer,
    @inject(ExtensionDiscovery) private readonly discovery: ExtensionDiscovery,
    @inject(ExtensionSettings) private readonly settings: ExtensionSettings,
    @inject(ExtensionContributor) private readonly contributor: ExtensionContributor,
    @inject(ExtensionRunner) private readonly runner: ExtensionRunner,
    @inject(ActivatedExtensions) private readonly activatedExtensions: ActivatedExtensions,
    @inject(ExtensionApiFactory) private readonly apiFactory: Pick<ExtensionApiFactory, 'createApi'>,
    @inject(ProxyService) private readonly proxyService: ProxyService,
    @inject(Certificates) private readonly certificates: Pick<Certificates, 'init'>,
    @inject(Telemetry) private readonly telemetry: Pick<Telemetry, 'track'>,
  ) {}

  async init(): Promise<void> {
    this.#moduleLoader.addOverride(createHttpModuleOverrides(this.proxyService));
    this.#moduleLoader.addOverride({ '@velkor-desktop/api': ({ api }) => api });
    this.#moduleLoader.overrideRequire();
    this.settings.register();
    await this.discovery.init();
  }

  /** Loads every extension that there is. Completes when each runs or has failed. */
  async start(): Promise<void> {
    this.discovery.onDidFindExtension(async extension => {
      await this.loadExtensions([extension]);
      // The page should learn of one that has failed, too.
      this.#announceChange('extension-started');
    });
    await this.loadExtensions(await this.discovery.findExtensions());
  }

  /** Each waits for those that it depends on, and for no other. An extension that can't run harms none but itself. */
  async loadExtensions(extensions: AnalyzedExtension[]): Promise<void> {
    const known = new Set([...this.#analyzedExtensions.keys(), ...extensions.map(({ id }) => id)]);
    const loading = new Map<string, Promise<void>>();
    for (const extension of inDependencyOrder(extensions)) {
      const { id, manifest } = extension;
      const dependencies = manifest.extensionDependencies ?? [];
      extension.missingDependencies = dependencies.filter(dependency => !known.has(dependency));
      const ready = Promise.all(dependencies.map(dependency => loading.get(dependency)));
      loading.set(
        id,
        ready.then(() => this.#queue.run(id, () => this.#loadExtension(extension))),
      );
    }
    await Promise.all(loading.values());
  }

  async #loadExtension(extension: AnalyzedExtension): Promise<void> {
    const { id, missingDependencies, manifest } = extension;
    await this.#unload(id);
    if (this.#isDisposed) return;
    this.#analyzedExtensions.set(id, extension);
    this.runner.forget(id);
    this.#onDidLoadExtension.fire(extension);
    let loadingRuntimeDuration: number | undefined;
    try {
      this.contributor.registerConfiguration(extension);
      if (missingDependencies.length > 0) {
        const missing = missingDependencies.join(', ');
        this.runner.fail(extension, new Error(`Missing dependencies for this extension: ${missing}`));
      } else if (this.settings.getDisabledExtensionIds().includes(id)) {
        console.log(`Extension (${id}) not activated because it is disabled`);
      } else {
        this.contributor.register(extension);
        extension.api = this.apiFactory.createApi(extension);
        this.runner.announceStart(id);
        // What the user has installed may connect to an organisation's servers at once. Built-in extensions bring the engines.
        if (!extension.bundled && !extension.overrides) await this.certificates.init();
        this.#lastTurn = this.#lastTurn.then(() => nextTurn());
        await this.#lastTurn;
        if (this.#isDisposed) return;
        const start = performance.now();
        const runtime = this.#moduleLoader.loadRuntime(extension);
        loadingRuntimeDuration = performance.now() - start;
        await this.runner.activateExtension(extension, runtime);
      }
    } catch (error: unknown) {
      this.runner.fail(extension, error);
      this.telemetry.track('loadExtension.error', {
        extensionId: id,
        extensionVersion: manifest.version,
        loadingRuntimeDuration,
        error,
      });
    }
  }

  /** Stops the extension and takes back all that it has registered. */
  async #unload(id: string): Promise<void> {
    const extension = this.#analyzedExtensions.get(id);
    if (!extension) return;
    await this.runner.deactivateExtension(extension);
    extension.dispose();
  }

  /** Stops the extension, and keeps it stopped until the user starts it. */
  async stopExtension(id: string): Promise<void> {
    this.settings.setDisabled(id, true);
    this.#onDidStopExtension.fire(id);
    await this.#queue.run(id, async () => {
      await this.#unload(id);
      if (this.runner.stateOf(id)?.state !== 'failed') return;
      // Else the folder of one that is being developed could never be forgotten.
      this.runner.forget(id);
      this.apiSender.send('extensions-updated');
    });
    await this.contributor.forgetThemes(id);
  }

  /** Reads the extension's folder anew. */
  async startExtension(id: string): Promise<void> {
    this.ensureExtensionIsEnabled(id);
    const extension = this.#analyzedExtensions.get(id);
    if (extension) await this.reloadExtension(extension);
  }

  async reloadExtension({ id, folder, overrides }: AnalyzedExtension): Promise<void> {
    const extension = await this.analyzeExtension({ ...folder, overrides });
    if (extension.error) throw new Error(extension.error);
    this.runner.interrupt(id);
    if (extension.id !== id) await this.#queue.run(id, () => this.#takeOut(id));
    await this.loadExtensions([extension]);
  }

  /** Stops the extension and forgets it, but leaves its folder alone. */
  async #takeOut(id: string): Promise<void> {
    this.#onDidStopExtension.fire(id);
    await this.#unload(id);
    this.#forget(id);
    this.#announceChange('extension-removed');
  }

  ensureExtensionIsEnabled(id: string): void {
    this.settings.setDisabled(id, false);
  }

  analyzeExtension(folder: ExtensionFolder): Promise<AnalyzedExtension> {
    return this.extensionAnalyzer.analyzeExtension(folder);
  }

  /** Deletes the extension's folder, if that is the application's to delete. */
  async removeExtension(id: string): Promise<void> {
    await this.#queue.run(id, async () => {
      const extension = this.#analyzedExtensions.get(id);
      if (!extension) return;
      if (!extension.removable && !extension.devMode) throw new Error(`Extension ${id} is not removable`);
      this.#onDidStopExtension.fire(id);
      await this.#unload(id);
      if (extension.removable) await this.discovery.deleteExtension(extension);
      this.#forget(id);
      this.#announceChange('extension-removed');
    });
  }

  #announceChange(event: 'extension-started' | 'extension-removed'): void {
    this.apiSender.send(event);
    this.activatedExtensions.announceChange();
  }

  #forget(id: string): void {
    this.contributor.removeConfiguration(id);
    this.#analyzedExtensions.delete(id);
    this.runner.forget(id);
    this.#onDidRemoveExtension.fire(id);
  }

  /** Leaves no setting behind that was about the extension, and brings back the bundled one that it had replaced. */
  async removeExtensionPerUserRequest(id: string): Promise<void> {
    const usage: Record<string, unknown> = { extensionId: id };
    const bundledId = this.#analyzedExtensions.get(id)?.overrides?.id;
    try {
      await this.removeExtension(id);
      this.ensureExtensionIsEnabled(id);
      if (this.getAutoUpdateDisabledExtensionIds().includes(id)) await this.saveExtensionAutoUpdate(id, true);
      await this.contributor.forgetThemes(id);
      if (bundledId) await this.restoreBundledExtension(bundledId);
    } catch (error: unknown) {
      usage.error = error;
      throw error;
    } finally {
      this.telemetry.track('removeExtension', usage);
    }
  }

  async restoreBundledExtension(id: string): Promise<void> {
    const extension = this.discovery.findBundledExtension(id);
    if (!extension) return;
    try {
      await this.reloadExtension(extension);
    } catch (error: unknown) {
      console.error(`Error while restoring bundled extension ${id}`, error);
    }
  }

  /**
   * Loads an extension that `putInPlace` puts into the folder, while the one that had its id before is stopped. When that
   * fails, or a running extension would give way to one that doesn't run, the former comes back: `putInPlace` answers how.
   */
  async installExtension(
    id: string,
    folder: ExtensionFolder,
    putInPlace: () => Promise<() => Promise<void>>,
  ): Promise<void> {
    await this.#queue.run(id, async () => {
      const former = this.#analyzedExtensions.get(id);
      const wasRunning = this.runner.stateOf(id)?.state === 'started';
      await this.#unload(id);
      let bringBack = async (): Promise<void> => {};
      try {
        bringBack = await putInPlace();
        await this.#loadFolder(folder);
        const { state, error } = this.runner.stateOf(id) ?? {};
        if (wasRunning && state === 'failed') {
          throw new Error(`The new version doesn't run, so the former one is back. ${messageOf(error)}`);
        }
      } catch (error: unknown) {
        await bringBack();
        if (former) await this.#loadFolder(former.folder);
        else this.#forget(id);
        throw error;
      }
      const isElsewhere = former && former.folder.extensionPath !== folder.extensionPath;
      if (isElsewhere && former.removable) await this.discovery.deleteExtension(former);
    });
    this.#announceChange('extension-started');
  }

  async #loadFolder(folder: ExtensionFolder): Promise<void> {
    const extension = await this.analyzeExtension(folder);
    if (extension.error) throw new Error(extension.error);
    this.discovery.markIfOverriding(extension);
    const dependencies = extension.manifest.extensionDependencies ?? [];
    extension.missingDependencies = dependencies.filter(id => !this.#analyzedExtensions.has(id));
    await this.#loadExtension(extension);
  }

  /** Each with the name of the extension that lies there. */
  getExtensionFolders(): [folder: string, name: string][] {
    return Array.from(this.#analyzedExtensions.values(), ({ path, name }) => [path, name]);
  }

  async listExtensions(): Promise<ExtensionInfo[]> {
    const autoUpdateDisabled = this.getAutoUpdateDisabledExtensionIds();
    return Array.from(this.#analyzedExtensions.values(), extension =>
      toExtensionInfo(
        extension,
        this.runner.stateOf(extension.id),
        autoUpdateDisabled.includes(extension.id),
      ),
    );
  }

  getAutoUpdateDisabledExtensionIds(): string[] {
    return this.settings.getAutoUpdateDisabledExtensionIds();
  }

  async setExtensionAutoUpdate(id: string, enabled: boolean): Promise<void> {
    const extension = this.#analyzedExtensions.get(id);
    if (!extension || !isAutoUpdatable(extension)) {
      throw new Error(`Extension ${id} is not updated automatically`);
    }
    await this.saveExtensionAutoUpdate(id, enabled);
  }

  async saveExtensionAutoUpdate(id: string, enabled: boolean): Promise<void> {
    await this.settings.setAutoUpdate(id, enabled);
    this.apiSender.send('extensions-updated');
  }

  /** Notes the newer versions that the catalog has. */
  setExtensionsUpdates(updates: { id: string; version: string; ociUri: string }[]): void {
    for (const { id, ...update } of updates) {
      const extension = this.#analyzedExtensions.get(id);
      if (extension) extension.folder.update = update;
    }
    this.apiSender.send('extensions-updated');
  }

  async stopAllExtensions(): Promise<void> {
    await Promise.all(Array.from(this.#analyzedExtensions.keys(), id => this.#unload(id)));
  }

  /** Stops every extension, and starts none from now on. */
  async asyncDispose(): Promise<void> {
    this.#isDisposed = true;
    this.discovery.dispose();
    await this.stopAllExtensions();
    this.#moduleLoader.dispose();
    this.#analyzedExtensions.clear();
    this.activatedExtensions.dispose();
    for (const emitter of [this.#onDidLoadExtension, this.#onDidStopExtension, this.#onDidRemoveExtension]) {
      emitter.dispose();
    }
  }
}
