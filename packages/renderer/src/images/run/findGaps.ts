import type { RunForm } from './RunForm.ts';

/** What is missing in each row that is half filled in, and of which the engine would hear nothing. */
export function findGaps(basic: RunForm['basic']): ReadonlyMap<object, string> {
  const gaps = new Map<object, string>();
  for (const mount of basic.volumeMounts) {
    const { sourceType, source, target } = mount;
    // Whoever asks for an existing volume means one, even before anything else is chosen.
    const isVolume = sourceType === 'volume';
    if (!source && (target || isVolume)) gaps.set(mount, isVolume ? 'volume' : 'path on the host');
    else if (source && !target) gaps.set(mount, 'path inside the container');
  }
  for (const mapping of basic.hostContainerPortMappings) {
    const { hostPort, containerPort } = mapping;
    if (!hostPort.port && containerPort) gaps.set(mapping, 'host port');
    else if (hostPort.port && !containerPort) gaps.set(mapping, 'container port');
  }
  for (const variable of basic.environmentVariables) {
    if (!variable.key && variable.value) gaps.set(variable, 'name of the variable');
  }
  return gaps;
}
