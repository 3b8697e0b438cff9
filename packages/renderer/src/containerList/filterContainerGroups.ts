import type { ContainerGroupInfoUI, ContainerInfoUI } from '../containers/ContainerInfoUI.ts';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { joinTexts } from '../text/joinTexts.ts';

const containerUtils = new ContainerUtils();
const searchTexts = new WeakMap<ContainerInfoUI, string>();

/**
 * The groups with those of their containers that are searched for; without such, a group is left out.
 * @param searchTerm free text and the words `is:running` and `is:stopped`
 */
export function filterContainerGroups(
  groups: readonly ContainerGroupInfoUI[],
  searchTerm: string,
): ContainerGroupInfoUI[] {
  const text = containerUtils.filterSearchTerm(searchTerm).toLowerCase();
  const hasWantedState = getStateFilter(searchTerm);
  const isShown = (container: ContainerInfoUI): boolean =>
    hasWantedState(container) && (!text || getSearchText(container).includes(text));
  return groups
    .map(group => ({ ...group, containers: group.containers.filter(isShown) }))
    .filter(({ containers }) => containers.length > 0);
}

function getStateFilter(searchTerm: string): (container: ContainerInfoUI) => boolean {
  if (containerUtils.filterIsRunning(searchTerm)) return ({ state }) => state === 'RUNNING';
  if (containerUtils.filterIsStopped(searchTerm)) return ({ state }) => state !== 'RUNNING';
  return () => true;
}

/** Without the engine's names for it: people look for the one that they see. */
function getSearchText(container: ContainerInfoUI): string {
  const known = searchTexts.get(container);
  if (known !== undefined) return known;
  const text = joinTexts({ ...container, names: undefined }).toLowerCase();
  searchTexts.set(container, text);
  return text;
}
