import type { EngineClient } from '../client/EngineClient.ts';
import { isVersionBelow } from '../client/isVersionBelow.ts';
import { LibvelkorApiExtension } from '../client/LibvelkorApiExtension.ts';

interface EngineDetails {
  OSType: string;
  ServerVersion: string;
  DriverStatus: [name: string, value: string][] | null;
}

/** Whether an engine can build with BuildKit, the builder that knows what Containerfiles of today say. */
export async function hasBuildKit(engine: EngineClient): Promise<boolean> {
  if (engine instanceof LibvelkorApiExtension) return false;
  const { OSType, ServerVersion, DriverStatus }: EngineDetails = await engine.info();
  const keepsImagesInContainerd = DriverStatus?.some(([name]) => name === 'driver-type') ?? false;
  // Before version 28, engines only tried that way of keeping images.
  return OSType === 'linux' && !isVersionBelow(ServerVersion, keepsImagesInContainerd ? '28.0.0' : '18.9.0');
}
