import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { Uri } from '@velkor-desktop/core-api/uri';
import type { DisposableLike } from './events.d.ts';

/** Secrets that the system's own store protects. */
export interface SecretStorage {
  /** Resolves with nothing when there is none. Rejects while the system's secret store can't be opened. */
  get(key: string): Promise<string | undefined>;
  /** Rejects where the system has no secret store: the text isn't kept then. */
  store(key: string, value: string): Promise<void>;
  /** Resolves also when there is nothing to delete. */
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
