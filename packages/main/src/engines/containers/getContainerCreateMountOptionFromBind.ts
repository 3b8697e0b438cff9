import type { VelkorMount } from '@velkor-desktop/core-api/velkor-container-spec';

/** The source may begin with a Windows drive, whose colon separates nothing. */
const BIND = /^((?:[a-z]:[\\/])?[^:]*):([^:]*)(?::([^:]*))?$/i;
const PROPAGATION = /^r?(private|shared|slave)$/;
const VOLUME_NAME = /^[^/\\]+$/;
const MOUNT_OPTIONS = ['z', 'Z', 'ro'];

/** Turns Docker's `source:destination:options` into a mount of the Velkor engine. */
export function getContainerCreateMountOptionFromBind(bind: string): Required<VelkorMount> | undefined {
  const [, source, destination, flags = ''] = BIND.exec(bind) ?? [];
  if (source === undefined || destination === undefined) return undefined;
  const options = flags.split(',');
  const kept = options.filter(option => MOUNT_OPTIONS.includes(option));
  const isVolume = VOLUME_NAME.test(source);
  return {
    Type: isVolume ? 'volume' : 'bind',
    Source: source,
    Destination: destination,
    Propagation: options.findLast(option => PROPAGATION.test(option)) ?? 'rprivate',
    RW: !options.includes('ro'),
    Options: isVolume ? kept : ['rbind', ...kept],
  };
}
