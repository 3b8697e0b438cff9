import { existsSync } from 'node:fs';
import { mkdir, rename } from 'node:fs/promises';
import { join } from 'node:path';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { ExtensionState } from '@velkor-desktop/core-api/extension-info';
import { Uri } from '@velkor-desktop/core-api/uri';
import { inject, injectable } from 'inversify';
import { raceWithTimeout } from '../async/raceWithTimeout.ts';
import { Directories } from '../directories/Directories.ts';
import { FeatureRegistry } from '../features/FeatureRegistry.ts';
import { SafeStorageRegistry } from '../safeStorage/SafeStorageRegistry.ts';
import { Telemetry } from '../telemetry/Telemetry.ts';
import { ActivatedExtensions } from './ActivatedExtensions.ts';
import type { AnalyzedExtension } from './AnalyzedExtension.ts';
import { ExtensionSettings } from './ExtensionSettings.ts';

const INTERRUPTED = new Error('Another version of the extension takes its place');

/** Runs `activate` and `deactivate` of extensions, and knows how far each has come. */
@injectable()
export class ExtensionRunner {
  readonly #states = new Map<string, { state: ExtensionState; error?: unknown }>();
  /** Ends the wait for an extension that is starting. */
  readonly #interruptions = new Map<string, () => void>();

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(Directories) private readonly directories: Directories,
    @inject(SafeStorageRegistry)
    private readonly safeStorageRegistry: Pick<SafeStorageRegistry, 'getExtensionStorage'>,
    @inject(FeatureRegistry) private readonly featureRegistry: FeatureRegistry,
    @inject(ExtensionSettings) private readonly settings: ExtensionSettings,
    @inject(ActivatedExtensions) private readonly activatedExtensions: ActivatedExtensions,
    @inject(Telemetry) private readonly telemetry: Pick<Telemetry, 'track' | 'aggregateTrack'>,
  ) {}

  /** Nothing for an extension that hasn't been started. */
  stateOf(extensionId: string): { state: ExtensionState; error?: unknown } | undefined {
    return this.#states.get(extensionId);
  }

  forget(extensionId: string): void {
    this.#states.delete(extensionId);
  }

  /** The extension can't run: what it has registered so far goes. */
  fail(extension: AnalyzedExtension, error: unknown): void {
    console.log(`Activating extension ${extension.id} failed error:${error}`);
    extension.dispose();
    this.#states.set(extension.id, { state: 'failed', error });
    this.apiSender.send('extensions-updated');
  }

  /** Waits no longer for the extension if it is starting: another version of it is to start. */
  interrupt(extensionId: string): void {
    this.#interruptions.get(extensionId)?.();
  }

  /** The extension is going to run; what it has to wait for comes first. */
  announceStart(extensionId: string): void {
    this.#states.set(extensionId, { state: 'starting' });
    this.apiSender.send('extension-starting');
  }

  /** An extension that fails, or takes too long, has the state `failed`. */
  async activateExtension(extension: AnalyzedExtension, module: unknown): Promise<void> {
    const { id, manifest } = extension;
    const extensionContext = {
      subscriptions: extension.subscriptions,
      storagePath: await this.#createStorage(extension),
      extensionUri: Uri.file(extension.path),
      secrets: this.safeStorageRegistry.getExtensionStorage(id),
    };
    const usage: Record<string, unknown> = { extensionId: id, extensionVersion: manifest.version };
    try {
      const activate = functionOf(module, 'activate');
      let exports: unknown;
      if (activate) {
        const seconds = this.settings.maxActivationSeconds;
        console.log(`Activating extension (${id}) with max activation time of ${seconds} seconds`);
        const { promise: interruption, reject } = Promise.withResolvers<never>();
        this.#interruptions.set(id, () => reject(INTERRUPTED));
        const start = performance.now();
        exports = await this.#inTime(`Extension ${id} activation`, () =>
          Promise.race([activate(extensionContext), interruption]),
        );
        const duration = performance.now() - start;
        console.log(`Activating extension (${id}) ended in ${Math.round(duration)} milliseconds`);
        usage.duration = duration;
      }

      const features = manifest.contributes?.features;
      if (features) extension.own(this.featureRegistry.registerFeatures(id, features));
      const deactivateFunction = functionOf(module, 'deactivate');
      this.#states.set(id, { state: 'started' });
      this.activatedExtensions.add({
        id,
        packageJSON: manifest,
        extensionContext,
        deactivateFunction,
        exports,
      });
      this.apiSender.send('extension-started');
    } catch (error: unknown) {
      usage.error = error;
      if (error === INTERRUPTED) extension.dispose();
      else this.fail(extension, error);
    } finally {
      this.#interruptions.delete(id);
      this.telemetry.aggregateTrack('activateExtensions', usage);
    }
  }

  /** Answers the folder for the extension's own files, which an earlier version may have had under its name alone. */
  async #createStorage({ id, name }: AnalyzedExtension): Promise<string> {
    const root = this.directories.getExtensionsStorageDirectory();
    const folder = join(root, id);
    const former = join(root, name);
    if (existsSync(former) && !existsSync(folder)) await rename(former, folder);
    await mkdir(folder, { recursive: true });
    return folder;
  }

  async deactivateExtension(extension: AnalyzedExtension): Promise<void> {
    const { id } = extension;
    const activated = this.activatedExtensions.get(id);
    if (!activated) return;
    this.#states.set(id, { state: 'stopping' });
    this.apiSender.send('extension-stopping');
    const usage: Record<string, unknown> = { extensionId: id };
    const { deactivateFunction } = activated;
    try {
      if (deactivateFunction) await this.#inTime(`Extension ${id} deactivation`, deactivateFunction);
    } catch (error: unknown) {
      console.error(`Deactivating extension ${id} failed error:${error}`);
      usage.error = error;
    }
    extension.dispose();
    this.#states.set(id, { state: 'stopped' });
    this.activatedExtensions.delete(id);
    this.apiSender.send('extension-stopped');
    this.telemetry.track('deactivateExtension', usage);
  }

  #inTime(name: string, work: () => unknown): Promise<unknown> {
    const running = Promise.resolve().then(work);
    return raceWithTimeout(running, this.settings.maxActivationSeconds * 1000, name);
  }
}

function functionOf(module: unknown, name: string): ((...args: unknown[]) => unknown) | undefined {
  if (typeof module !== 'object' || module === null) return undefined;
  const value: unknown = Reflect.get(module, name);
  return typeof value === 'function' ? (...args) => Reflect.apply(value, module, args) : undefined;
}
