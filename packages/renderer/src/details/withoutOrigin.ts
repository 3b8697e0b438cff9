import type { EngineOrigin } from '@velkor-desktop/core-api/engine-info';

/** What an engine tells of something that it has, without what the application adds. */
export function withoutOrigin({ engineId: _, engineName: __, ...info }: EngineOrigin): object {
  return info;
}
