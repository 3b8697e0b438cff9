import { createRequire } from 'node:module';
import { resolve } from 'node:path';
import type { DisposableLike } from '@velkor-desktop/api';
import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';
import { embedImage } from './embedImage.ts';
import type { ExtensionManifest } from './manifest/ExtensionManifest.ts';

export interface ExtensionFolder {
  extensionPath: string;
  /** The folder may be deleted when the extension is removed. */
  removable: boolean;
  /** The user is developing the extension. */
  devMode?: boolean;
  /** Shipped with the application. */
  bundled?: boolean;
  /** The bundled extension that this one replaces. */
  overrides?: { id: string; version: string };
  /** A newer version that the catalog has. */
  update?: { version: string; ociUri: string };
}

interface FolderContent {
  manifest: ExtensionManifest;
  /** The folder, with links resolved. */
  path: string;
  readme: string;
  error?: string;
}

/** What is known of one extension folder. After each change to the folder, a new one takes its place. */
export class AnalyzedExtension {
  /** The publisher, a dot and the name. */
  readonly id: string;
  readonly name: string;
  readonly manifest: ExtensionManifest;
  readonly path: string;
  /** The module that has `activate`. */
  readonly mainPath: string | undefined;
  readonly readme: string;
  /** Why the extension can't be loaded. */
  readonly error: string | undefined;
  readonly removable: boolean;
  readonly devMode: boolean;
  readonly bundled: boolean;

  overrides: ExtensionFolder['overrides'];
  /** Ids of extensions that this one needs and that aren't there. */
  missingDependencies: string[] = [];
  /** The extension's own `@velkor-desktop/api`. */
  api?: object;

  /** Disposed when the extension stops. */
  readonly subscriptions: DisposableLike[] = [];
  #descriptor: ExtensionDescriptor | undefined;

  constructor(
    readonly folder: ExtensionFolder,
    { manifest, path, readme, error }: FolderContent,
  ) {
    this.id = manifest.publisher ? `${manifest.publisher}.${manifest.name}` : manifest.name;
    this.name = manifest.name;
    this.manifest = manifest;
    this.path = path;
    this.mainPath = manifest.main && resolve(path, manifest.main);
    this.readme = readme;
    this.error = error;
    this.removable = folder.removable;
    this.devMode = folder.devMode ?? false;
    this.bundled = folder.bundled ?? false;
    this.overrides = folder.overrides;
  }

  /** Whether the main module is there, which Node.js finds without its ending, too. */
  get isBuilt(): boolean {
    if (!this.mainPath) return true;
    try {
      createRequire(this.mainPath).resolve(this.mainPath);
      return true;
    } catch {
      return false;
    }
  }

  /** How the extension is named to those that it registers something with. */
  get descriptor(): ExtensionDescriptor {
    const { publisher, name, version, displayName, icon } = this.manifest;
    this.#descriptor ??= {
      id: this.id,
      label: displayName,
      version,
      publisher,
      name,
      extensionPath: this.path,
      icon: embedImage(icon, this.path),
    };
    return this.#descriptor;
  }

  /** Disposes the registration with the extension; at once when the extension has stopped already. */
  own<Registration extends DisposableLike>(registration: Registration): Registration {
    this.subscriptions.push(registration);
    return registration;
  }

  dispose(): void {
    // The extension's code may go on, say when it took too long to start, and has the list.
    this.subscriptions.push = (...late) => {
      late.forEach(disposeSafely);
      return 0;
    };
    this.subscriptions.splice(0).forEach(disposeSafely);
  }
}

function disposeSafely(subscription: DisposableLike): void {
  try {
    subscription.dispose();
  } catch (error: unknown) {
    console.error('Something went wrong while trying to dispose extension subscription', error);
  }
}
