import type { ContainerInfoUI } from '../containers/ContainerInfoUI.ts';
import { getPortUrls } from '../containers/publishedPorts.ts';
import type { PodInfoUI } from './PodInfoUI.ts';

/**
 * The addresses of the ports that a pod publishes, each once.
 * @param all the pod's own are among them
 */
export function getPodOpeningUrls(
  { containers }: Pick<PodInfoUI, 'containers'>,
  all: readonly ContainerInfoUI[],
): string[] {
  const ids = new Set(containers.map(({ Id }) => Id));
  return [...new Set(all.filter(({ id }) => ids.has(id)).flatMap(({ ports }) => getPortUrls(ports)))];
}
