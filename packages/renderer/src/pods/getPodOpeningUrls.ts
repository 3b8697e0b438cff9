import { ContainerUtils } from '../containers/ContainerUtils.ts';
import type { PodInfoUI } from './PodInfoUI.ts';

const containerUtils = new ContainerUtils();

/** The addresses of the ports that a pod publishes, each once. */
export async function getPodOpeningUrls({ containers }: Pick<PodInfoUI, 'containers'>): Promise<string[]> {
  const ids = new Set(containers.map(({ Id }) => Id));
  const infos = await window.listContainers();
  return [
    ...new Set(infos.filter(({ Id }) => ids.has(Id)).flatMap(info => containerUtils.getOpeningUrls(info))),
  ];
}
