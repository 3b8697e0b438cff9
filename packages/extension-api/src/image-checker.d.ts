/*
 * Types through which an extension contributes image checks: it registers a provider, whose
 * `check` takes one engine image and resolves with the findings.
 */
import type { CancellationToken } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ImageChecks } from '@velkor-desktop/core-api/image-checks';
import type { EngineImageInfo } from '@velkor-desktop/core-api/image-info';

export type { ImageCheck, ImageChecks } from '@velkor-desktop/core-api/image-checks';

export interface ImageCheckerProvider {
  /**
   * The token may be absent, so an implementation can't rely on it; callers must handle
   * `undefined` as well as `ImageChecks`.
   */
  check(image: EngineImageInfo, token?: CancellationToken): Promise<ImageChecks | undefined>;
}

export interface ImageCheckerProviderMetadata {
  /** The extension's display name when not given. */
  label?: string;
}

/** Examines images for the user. */
export interface ImageCheckerNamespace {
  /**
   * Dispose of the result to withdraw the provider before the extension stops.
   */
  registerImageCheckerProvider(
    provider: ImageCheckerProvider,
    metadata?: ImageCheckerProviderMetadata,
  ): Disposable;
}
