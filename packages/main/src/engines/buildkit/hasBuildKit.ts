import type { BuildImageOptions } from '@velkor-desktop/api';
import { nameProcessor } from '../builds/checkPlatform.ts';
import type { EngineClient } from '../client/EngineClient.ts';
import { isVersionBelow } from '../client/isVersionBelow.ts';
import { type EngineDetails, keepsImagesInContainerd } from '../client/keepsImagesInContainerd.ts';
import { LibvelkorApiExtension } from '../client/LibvelkorApiExtension.ts';

interface BuilderDetails extends EngineDetails {
  OSType: string;
  Architecture: string;
}

/** What BuildKit ignores. The older builder doesn't. */
const LIMITS = ['memory', 'memswap', 'cpushares', 'cpusetcpus', 'cpuperiod', 'cpuquota', 'shmsize'] as const;

/** Whether an engine can build so with BuildKit, the builder that knows what Containerfiles of today say. */
export async function hasBuildKit(engine: EngineClient, options: BuildImageOptions): Promise<boolean> {
  if (engine instanceof LibvelkorApiExtension || LIMITS.some(name => options[name])) return false;
  const details: BuilderDetails = await engine.info();
  const { OSType, Architecture, ServerVersion } = details;
  const processor = options.platform?.split('/')[1];
  const isForeign = processor && nameProcessor(processor) !== nameProcessor(Architecture);
  // Before version 28, it doesn't warn there of a base image for another processor.
  const firstInContainerd = isForeign ? '28.0.0' : '26.0.0';
  const first = keepsImagesInContainerd(details) ? firstInContainerd : '18.9.0';
  return OSType === 'linux' && !isVersionBelow(ServerVersion, first);
}
