import type { ManifestPlatform } from '@velkor-desktop/core-api/manifest-info';

interface PushProgress {
  status?: string;
  /** Comes where the image is for several platforms, of which the engine has only one. */
  aux?: { manifestPushedInsteadOfIndex?: boolean; selectedManifest?: { platform?: ManifestPlatform } };
}

/** Ends when the registry has the image, and fails with what the engine says when it is refused. */
export function pushImage(
  engineId: string,
  repoTag: string,
  writeLine: (line: string) => void,
): Promise<void> {
  return new Promise((resolve, reject) => {
    let refusal: string | undefined;
    let omission: string | undefined;
    window
      .pushImage(engineId, repoTag, (event, text) => {
        if (event === 'data') {
          const { status, aux }: PushProgress = JSON.parse(text);
          if (status) writeLine(status);
          if (aux?.manifestPushedInsteadOfIndex) omission = describeOmission(aux.selectedManifest?.platform);
        } else if (event === 'error') {
          refusal = text;
        } else if (event === 'end') {
          if (refusal !== undefined) {
            reject(new Error(refusal));
            return;
          }
          if (omission) writeLine(omission);
          resolve();
        }
      })
      .catch(reject);
  });
}

function describeOmission(platform: ManifestPlatform | undefined): string {
  const name = platform
    ? [platform.os, platform.architecture, platform.variant].filter(Boolean).join('/')
    : 'one platform';
  return `Only the image for ${name} was pushed: the engine doesn't have it for its other platforms.`;
}
