/*
 * Turns the engines' container records into the values that the screens show, gathers those into
 * groups, and reads and rewrites the state words of a search term. A record enters through
 * getContainerInfoUI, which fills one flat object from the smaller getters; getContainerGroups
 * then works on such objects and relies on the groupInfo and the upper-case state in them. The
 * class has no fields, so any instance gives the same results. The one thing it changes from
 * outside is the context given to iconClass.
 */
import type { ContainerInfo, ContainerPort } from '@velkor-desktop/core-api/container-info';
import type { ContextValues } from '@velkor-desktop/core-api/context-values';
import type { ViewInfo } from '@velkor-desktop/core-api/view';
import { isViewContributionIcon } from '@velkor-desktop/core-api/view-contribution';
import { ContainerIcon, humanizeAge } from '@velkor-desktop/ui';
import { filesize } from 'filesize';
import { evaluateWhen } from '../context/evaluateWhen.ts';
import { resolveIconReference } from '../icons/resolveIconReference.ts';
import { buildRoute } from '../navigation/buildRoute.ts';
import { filterWords } from '../text/filterWords.ts';
import {
  type ContainerGroup,
  type ContainerGroupInfoUI,
  type ContainerInfoUI,
  ContainerGroupInfoTypeUI as GroupType,
} from './ContainerInfoUI.ts';
import { composeProjectLabel } from './composeProjectLabel.ts';
import { getPortUrls, getPublicPorts, getPublishedPorts } from './publishedPorts.ts';

const DIGEST_MARK = '@sha256:';
const SHOWN_DIGITS = 7;
const IMAGE_ID_MARK = 'sha256:';

const STATE_MARK = 'is:';
const RUNNING = `${STATE_MARK}running`;
const STOPPED = `${STATE_MARK}stopped`;

/** What the screens make of the engines' containers. */
export class ContainerUtils {
  getContainerInfoUI(container: ContainerInfo): ContainerInfoUI {
    return {
      id: container.Id,
      shortId: container.Id.slice(0, 8),
      name: this.getName(container),
      image: this.getImage(container),
      shortImage: this.getShortImage(container),
      state: this.getState(container),
      startedAt: container.StartedAt,
      uptime: this.getUptime(container),
      engineId: this.getEngineId(container),
      engineName: this.getEngineName(container),
      engineType: container.engineType,
      command: container.Command,
      ports: this.getPorts(container),
      portsAsString: this.getPortsAsString(container),
      displayPort: this.getDisplayPort(container),
      hasPublicPort: this.hasPublicPort(container),
      openingUrl: this.getOpeningUrl(container),
      groupInfo: this.getContainerGroup(container),
      created: container.Created,
      labels: container.Labels,
      isInfra: container.IsInfra ?? false,
      icon: ContainerIcon,
      imageBase64RepoTag: container.ImageBase64RepoTag,
      imageHref: this.getImageHref(container),
      imageId: container.ImageID,
      names: container.Names,
    };
  }

  /** A compose container's name without its project's. */
  getName({ Names, Labels }: ContainerInfo): string {
    // Docker puts a slash before a name. A container without names gets an empty one.
    const name = Names[0]?.replace(/^\//, '') ?? '';
    const project = Labels?.[composeProjectLabel];
    // The replacement is a function, since a text could hold patterns of its own.
    return project ? name.replace(`${project}-`, () => '') : name;
  }

  getState({ State }: ContainerInfo): string {
    // Upper case matters: the uptime, the group status and the bulk actions compare with RUNNING
    // exactly. A missing state becomes an empty string, which counts as not running.
    return State?.toUpperCase() ?? '';
  }

  getUptime(container: ContainerInfo): string {
    // The state decides, not the start time, because a container that has stopped can still carry
    // the time of its last start.
    return this.getState(container) === 'RUNNING' ? this.humanizeUptime(container.StartedAt) : '';
  }

  humanizeUptime(startedAt: string): string {
    return humanizeAge(startedAt);
  }

  /** Since when a running container runs. */
  getUpDate({ state, startedAt }: ContainerInfoUI): Date | undefined {
    return state === 'RUNNING' && startedAt ? new Date(startedAt) : undefined;
  }

  getImage({ Image }: ContainerInfo): string {
    return Image;
  }

  getShortImage({ Image }: ContainerInfo): string {
    // The index is -1 without a digest and 0 for a bare one; both leave the image whole. In
    // shop/web@sha256:0123456789… it is 8, so 8 + 8 + 7 = 23 characters stay, up to the digit 6.
    const mark = Image.indexOf(DIGEST_MARK);
    return mark > 0 ? Image.slice(0, mark + DIGEST_MARK.length + SHOWN_DIGITS) : Image;
  }

  getEngineId({ engineId }: ContainerInfo): string {
    return engineId;
  }

  getEngineName({ engineName }: ContainerInfo): string {
    return engineName;
  }

  getPorts({ Ports }: ContainerInfo): ContainerPort[] {
    return getPublishedPorts(Ports);
  }

  getPortsAsString({ Ports }: ContainerInfo): string {
    return getPublicPorts(Ports).join(', ');
  }

  getDisplayPort({ Ports }: ContainerInfo): string {
    // Singular or plural follows the distinct public numbers, not the entries: port 80 on an IPv4
    // and an IPv6 address gives "PORT 80".
    const ports = getPublicPorts(Ports);
    if (ports.length === 0) return '';
    return `${ports.length > 1 ? 'PORTS' : 'PORT'} ${ports.join(',')}`;
  }

  hasPublicPort({ Ports }: ContainerInfo): boolean {
    return getPublicPorts(Ports).length > 0;
  }

  getOpeningUrl(container: ContainerInfo): string {
    return this.getOpeningUrls(container)[0] ?? '';
  }

  getOpeningUrls({ Ports }: ContainerInfo): string[] {
    return getPortUrls(Ports);
  }

  /** The image's own page or, for an image without a name, the list of images with only this one. */
  getImageHref({ ImageID, engineId, ImageBase64RepoTag = '' }: ContainerInfo): string {
    // A missing tag falls back to an empty string, which decodes to an empty name and so leads to
    // the list.
    const image = atob(ImageBase64RepoTag);
    const parameters = { id: ImageID, engineId, tag: ImageBase64RepoTag };
    // An image can also be given by its id, in full or shortened: with the id sha256:123, both
    // "sha256:123" and "12" count as ids and not as names.
    const isId = image.startsWith(IMAGE_ID_MARK) || ImageID.startsWith(`${IMAGE_ID_MARK}${image}`);
    if (!image || isId) return buildRoute('/images/:id/:engineId', parameters);
    // The tag goes in still encoded, so that a slash in a name such as shop/web doesn't split the
    // route.
    return buildRoute('/images/:id/:engineId/:tag/summary', parameters);
  }

  getContainerGroup(container: ContainerInfo): ContainerGroup {
    const { engineId, engineName, engineType, pod } = container;
    const engine = { engineId, engineName, engineType };
    const project = container.Labels?.[composeProjectLabel];
    // The project is asked for before the pod, so a container with both belongs to the project.
    // The engine is part of the id, which keeps projects of one name on two engines apart. There
    // is no status yet, as it depends on all the containers of the project.
    if (project) return { name: project, type: GroupType.COMPOSE, id: `${engineId}:${project}`, ...engine };
    if (pod) {
      return { name: pod.name, type: GroupType.POD, id: pod.id, status: pod.status.toUpperCase(), ...engine };
    }
    return {
      name: this.getName(container),
      type: GroupType.STANDALONE,
      id: container.Id,
      status: container.Status?.toUpperCase() ?? '',
      ...engine,
    };
  }

  /** The groups in the order in which the list first names them. */
  getContainerGroups(containers: readonly ContainerInfoUI[]): ContainerGroupInfoUI[] {
    // A Map keeps a key at the place of its first insertion, even when its value is replaced
    // later; the order of the result rests on that.
    const groups = new Map<string, ContainerGroupInfoUI>();
    for (const container of containers) {
      const { groupInfo } = container;
      const isAlone = groupInfo.type === GroupType.STANDALONE;
      const id = isAlone ? container.id : groupInfo.id;
      // Two connections can lead to one engine: a container that stands alone is shown once.
      let group = isAlone ? undefined : groups.get(id);
      // A container that stands alone gets here each time. A second record with its id makes a new
      // group in the place of the former, so the later record is shown and the count stays 1.
      if (!group) {
        // A copy, so that the status set below doesn't reach the groupInfo of the container that
        // came first.
        group = { ...groupInfo, containers: [], allContainersCount: 0 };
        groups.set(id, group);
      }
      group.containers.push(container);
      group.allContainersCount++;
    }
    // This has to wait until the groups are full. One container in another state is enough:
    // RUNNING and EXITED together make STOPPED. Pods and single containers keep the status they
    // came with.
    for (const group of groups.values()) {
      if (group.type !== GroupType.COMPOSE) continue;
      group.status = group.containers.every(({ state }) => state === 'RUNNING') ? 'RUNNING' : 'STOPPED';
    }
    return [...groups.values()];
  }

  getMemoryUsageTitle(bytes: number): string {
    return filesize(bytes, { round: 1 });
  }

  getMemoryPercentageUsageTitle(percentage: number, bytes: number): string {
    return `${percentage.toFixed(2)}% (${this.getMemoryUsageTitle(bytes)})`;
  }

  /** The class of the icon that an extension contributes for the container, if one does. */
  iconClass(
    container: ContainerInfoUI,
    context?: ContextValues,
    views?: readonly ViewInfo[],
  ): string | undefined {
    if (!context || !views) return undefined;
    for (const { value } of views) {
      if (!isViewContributionIcon(value)) continue;
      // The condition is evaluated against the context, so the container's values must be in it
      // first. They replace those of the container that was asked about before.
      this.adaptContextOnContainer(context, container);
      if (!evaluateWhen(value.when, context)) continue;
      const icon = resolveIconReference(value.icon);
      // A value that comes back unchanged named no icon, so the next view gets its turn.
      if (icon !== value.icon) return icon;
    }
    return undefined;
  }

  adaptContextOnContainer(context: ContextValues, { labels, image }: ContainerInfoUI): void {
    // Only the keys are offered, for conditions such as "io.x-k8s.kind.cluster in
    // containerLabelKeys". Without labels the list is empty, so no key of an earlier container
    // lingers.
    context.setValue('containerLabelKeys', Object.keys(labels ?? {}));
    context.setValue('containerImageName', image);
  }

  filterSetRunning(searchTerm: string): string {
    // The old state word goes first, so the new one replaces it: "web is:stopped" becomes "web
    // is:running". An empty term gives " is:running", with the space in front.
    return `${this.filterResetRunning(searchTerm)} ${RUNNING}`;
  }

  filterSetStopped(searchTerm: string): string {
    return `${this.filterResetRunning(searchTerm)} ${STOPPED}`;
  }

  filterResetRunning(searchTerm: string): string {
    return filterWords(searchTerm, word => !word.startsWith(RUNNING) && !word.startsWith(STOPPED));
  }

  /** What is left when the free text is taken away. */
  filterResetSearchTerm(searchTerm: string): string {
    return filterWords(searchTerm, word => word.startsWith(STATE_MARK));
  }

  /** The free text. */
  filterSearchTerm(searchTerm: string): string {
    return filterWords(searchTerm, word => !word.startsWith(STATE_MARK));
  }

  filterIsRunning(searchTerm: string): boolean {
    // Whole words are compared, so "running" as free text doesn't switch the filter on.
    return searchTerm.split(' ').includes(RUNNING);
  }

  filterIsStopped(searchTerm: string): boolean {
    return searchTerm.split(' ').includes(STOPPED);
  }

  filterIsAll(searchTerm: string): boolean {
    // Other state words don't count here: a term with just is:paused still means all.
    return !this.filterIsRunning(searchTerm) && !this.filterIsStopped(searchTerm);
  }

  isContainerGroupInfoUI(record: object): record is ContainerGroupInfoUI {
    // Works together with isContainerInfoUI below: the groups built here carry a type and no
    // state, the containers a state and no type. A field of either name added to the other kind
    // would blur the two.
    return 'type' in record && typeof record.type === 'string';
  }

  isContainerInfoUI(record: object): record is ContainerInfoUI {
    return 'state' in record && typeof record.state === 'string';
  }
}
