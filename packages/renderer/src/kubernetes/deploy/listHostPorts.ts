import type { V1PodSpec } from '@kubernetes/client-node';

/** The ports of the engine's machine that lead to a pod, each once: the same one can be there for several protocols. */
export function listHostPorts(spec?: V1PodSpec): number[] {
  const ports = (spec?.containers ?? []).flatMap(container => container.ports ?? []);
  return [...new Set(ports.flatMap(({ hostPort }) => hostPort || []))];
}
