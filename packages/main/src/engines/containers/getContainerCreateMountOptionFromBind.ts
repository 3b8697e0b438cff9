import type { VelkorMount } from '@velkor-desktop/core-api/velkor-container-spec';

/** The source may begin with a Windows drive, whose colon separates nothing. */
const BIND = /^((?:[a-z]:[\\/])?[^:]*):([^:]*)(?::([^:]*))?$/i;
const PROPAGATION = /^r?(private|shared|slave)$/;

/** Turns Docker's `source:destination:options` into a mount of the Velkor engine. */
export function getContainerCreateMountOptionFromBind(bind: string): VelkorMount | undefined {
  const [, source, destination, flags = ''] = BIND.exec(bind) ?? [];
  if (source === undefined || destination === undefined) return undefined;
  const options = flags.split(',');
  return {
    Type: 'bind',
    Source: source,
    Destination: destination,
    Propagation: options.findLast(option => PROPAGATION.test(option)) ?? 'rprivate',
    RW: !options.includes('ro'),
    Options: ['rbind', ...options.filter(option => option === 'z' || option === 'Z')],
  };
}
