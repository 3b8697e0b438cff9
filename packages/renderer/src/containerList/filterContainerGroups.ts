import type { ContainerGroupInfoUI, ContainerInfoUI } from '../containers/ContainerInfoUI.ts';
import { ContainerUtils } from '../containers/ContainerUtils.ts';
import { SearchText } from '../text/SearchText.ts';

const containerUtils = new ContainerUtils();
const searchTexts = new WeakMap<ContainerInfoUI, SearchText>();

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

/** Of the engine's names for it only the first, by which people know it elsewhere, and nothing that repeats its ids. */
function getSearchText(container: ContainerInfoUI): SearchText {
  const known = searchTexts.get(container);
  if (known) return known;
  const changed = {
    names: container.names.slice(0, 1),
    shortId: undefined,
    imageHref: undefined,
    imageBase64RepoTag: undefined,
  };
  const text = new SearchText({ ...container, ...changed });
  searchTexts.set(container, text);
  return text;
}
