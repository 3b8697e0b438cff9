import type { NetworkInfoUI } from './NetworkInfoUI.ts';

const DOCKER_NETWORKS: readonly string[] = ['bridge', 'host', 'none'];

/** Docker refuses to remove the networks that it starts with; no other can have their names. */
export function isBuiltInNetwork({ engineType, name }: NetworkInfoUI): boolean {
  return engineType === 'docker' && DOCKER_NETWORKS.includes(name);
}
