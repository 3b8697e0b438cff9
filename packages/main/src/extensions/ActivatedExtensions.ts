/*
 * Keeps one record for each activated extension under its id, and turns records into the public
 * view that other extensions get. `add` and `delete` change the map first and fire `onDidChange`
 * after that, so a listener that reads the list finds the new state. The public view is built
 * afresh from the record at each call.
 */
import type { Extension, ExtensionContext } from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { injectable } from 'inversify';
import type { ExtensionManifest } from './manifest/ExtensionManifest.ts';

interface ActivatedExtension {
  id: string;
  packageJSON: ExtensionManifest;
  extensionContext: ExtensionContext;
  deactivateFunction?: () => unknown;
  /** What `activate` resolved with. */
  exports: unknown;
}

/** The extensions that are running, as other extensions may see them. */
@injectable()
export class ActivatedExtensions {
  readonly #extensions = new Map<string, ActivatedExtension>();
  readonly #onDidChange = new EventEmitter();
  readonly onDidChange = this.#onDidChange.event;

  get ids(): string[] {
    return [...this.#extensions.keys()];
  }

  get(id: string): ActivatedExtension | undefined {
    return this.#extensions.get(id);
  }

  add(extension: ActivatedExtension): void {
    this.#extensions.set(extension.id, extension);
    this.#onDidChange.fire();
  }

  delete(id: string): void {
    // An id that isn't in the map changes nothing, yet the event fires all the same.
    this.#extensions.delete(id);
    this.#onDidChange.fire();
  }

  /** The list of extensions has changed otherwise. */
  announceChange(): void {
    this.#onDidChange.fire();
  }

  /** Whoever asks for an extension's exports knows of what type they are. */
  getExposedExtension<Exports>(id: string): Extension<Exports> | undefined;
  getExposedExtension(id: string): Extension | undefined {
    const extension = this.#extensions.get(id);
    return extension && expose(extension);
  }

  getAllExposedExtensions(): Extension[] {
    return Array.from(this.#extensions.values(), expose);
  }

  dispose(): void {
    this.#extensions.clear();
    this.#onDidChange.dispose();
  }
}

/**
 * Picks the public fields one by one, so that `extensionContext` and `deactivateFunction` don't go
 * out with them.
 */
function expose({
  id,
  exports,
  packageJSON,
  extensionContext: { extensionUri },
}: ActivatedExtension): Extension {
  return { id, exports, extensionUri, extensionPath: extensionUri.fsPath, packageJSON };
}
