/*
 * Holds a list of feature ids for each extension and tells listeners the flattened whole after
 * each registration or removal. `init` connects this to IPC: it handles requests for the list and
 * sends each update on. Changes made before `init` aren't sent, but a later request finds them.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { features } from '@velkor-desktop/core-api/bridge/features';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { inject, injectable } from 'inversify';
import { type IpcHandle, IpcHandleType } from '../ipc/IpcHandle.ts';

/** Keeps the ids of what the running extensions declare to provide. */
@injectable()
export class FeatureRegistry {
  readonly #features = new Map<string, string[]>();
  readonly #onFeaturesUpdated = new EventEmitter<string[]>();
  /** Tells all features after each change. */
  readonly onFeaturesUpdated = this.#onFeaturesUpdated.event;

  constructor(
    @inject(IpcHandleType) private readonly ipcHandle: IpcHandle,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
  ) {}

  init(): void {
    this.ipcHandle(features.channel('getRegisteredFeatures'), () => this.listFeatures());
    this.onFeaturesUpdated(all => this.apiSender.send('feature-registry:features-updated', all));
  }

  /** Sets the extension's features, in place of what it declared before. */
  registerFeatures(extensionId: string, featureIds: string[]): Disposable {
    this.#features.set(extensionId, featureIds);
    this.#onFeaturesUpdated.fire(this.listFeatures());
    return Disposable.create(() => this.unregisterFeatures(extensionId));
  }

  unregisterFeatures(extensionId: string): void {
    // An unknown id is no error here; the unchanged list is then announced all the same.
    this.#features.delete(extensionId);
    this.#onFeaturesUpdated.fire(this.listFeatures());
  }

  listFeatures(): string[] {
    // Duplicates stay: `one`, `two` from one extension and `two` from another give `one`, `two`,
    // `two`, in the map's order of insertion.
    return [...this.#features.values()].flat();
  }
}
