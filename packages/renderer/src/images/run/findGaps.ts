import type { RunForm } from './RunForm.ts';

export interface Gap {
  /** What is missing. */
  part: string;
  /** The title of the tab that has the row. */
  tab: string;
}

/** Also one of Windows. */
const ABSOLUTE_PATH = /^([a-z]:)?[/\\]/i;

/** What is missing in each row that is half filled in, and of which the engine would hear nothing, or nothing of use. */
export function findGaps({ basic, advanced, networking }: RunForm): ReadonlyMap<object, Gap> {
  const gaps = new Map<object, Gap>();
  const note = (tab: string, row: object, part: string): void => void gaps.set(row, { part, tab });

  for (const mount of basic.volumeMounts) {
    const { sourceType, source, target } = mount;
    // Whoever asks for an existing volume means one, even before anything else is chosen.
    const isVolume = sourceType === 'volume';
    if (!source && (target || isVolume)) note('Basic', mount, isVolume ? 'volume' : 'path on the host');
    else if (source && !target) note('Basic', mount, 'path inside the container');
    // The engine would take it for the name of a volume, and make one.
    else if (source && !isVolume && !ABSOLUTE_PATH.test(source))
      note('Basic', mount, 'full path on the host');
  }
  for (const mapping of basic.hostContainerPortMappings) {
    const { hostPort, containerPort } = mapping;
    if (!hostPort.port && containerPort) note('Basic', mapping, 'host port');
    else if (hostPort.port && !containerPort) note('Basic', mapping, 'container port');
  }
  for (const variable of basic.environmentVariables) {
    const { key, value } = variable;
    if (!key && value) note('Basic', variable, 'name of the variable');
    // The engine would take what follows for a part of the value.
    else if (key.includes('=')) note('Basic', variable, 'name without "="');
  }
  for (const secret of basic.secretMappings) {
    if (secret.type === 'env' && !secret.target) note('Basic', secret, 'name of the variable');
  }
  for (const device of advanced.devices) {
    if (!device.host && device.container) note('Advanced', device, 'host device');
  }
  for (const extraHost of networking.extraHosts) {
    const { host, ip } = extraHost;
    if (!host && ip) note('Networking', extraHost, 'hostname');
    else if (host && !ip) note('Networking', extraHost, 'IP address');
  }
  return gaps;
}
