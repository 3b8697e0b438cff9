import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Uri } from '@velkor-desktop/core-api/uri';
import type { DisposableLike } from './events.d.ts';

/** Secrets that the system's own store protects. */
export interface SecretStorage {
  get(key: string): Promise<string | undefined>;
  store(key: string, value: string): Promise<void>;
  delete(key: string): Promise<void>;
  readonly onDidChange: Event<{ key: string }>;
}

/** What an extension's `activate` gets. */
export interface ExtensionContext {
  /** Disposed when the extension stops. */
  readonly subscriptions: DisposableLike[];
  /** A folder for the extension's own files; it exists. */
  readonly storagePath: string;
  /** The folder that the extension lies in. */
  readonly extensionUri: Uri;
  readonly secrets: SecretStorage;
}

/** A running extension. */
export interface Extension<Exports = unknown> {
  /** The publisher, a dot and the name. */
  readonly id: string;
  /** What its `activate` resolved with. */
  readonly exports: Exports;
  readonly extensionUri: Uri;
  readonly extensionPath: string;
  /** Its manifest. */
  readonly packageJSON: Readonly<Record<string, unknown>>;
}

/** The extensions that are running. */
export interface ExtensionsNamespace {
  getExtension<Exports = unknown>(extensionId: string): Extension<Exports> | undefined;
  readonly all: Extension[];
  readonly onDidChange: Event<void>;
}
