import type { ContainerPort } from '@velkor-desktop/core-api/container-info';
import type { ImageInspectInfo } from '@velkor-desktop/core-api/image-info';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { NavigationPage, type NavigationRequest } from '@velkor-desktop/core-api/navigation-page';
import type { NetworkInfo } from '@velkor-desktop/core-api/network-info';
import { tick } from 'svelte';
import { fromStore } from 'svelte/store';
import type { ContainerInfoUI } from '../../containers/ContainerInfoUI.ts';
import { ContainerUtils } from '../../containers/ContainerUtils.ts';
import { containersInfos, containersStore } from '../../containers/containersInfos.ts';
import { waitForRecord } from '../../stores/waitForRecord.ts';
import { buildContainerCreateOptions } from './buildContainerCreateOptions.ts';
import { getDefaultContainer, getDefaultNetwork } from './defaultNetworking.ts';
import { findGaps, type Gap } from './findGaps.ts';
import { HostPortCheck } from './HostPortCheck.ts';
import { parsePortRange } from './portRange.ts';
import { proposePorts } from './proposePorts.ts';
import { createRunForm, type PortMapping, type RunForm } from './RunForm.ts';
import type { RunnableImage } from './RunnableImage.ts';

/** The ports below need an administrator's rights. */
const FIRST_FOR_EVERYBODY = 1024;
/** A container that is removed when it ends may never be listed. */
const LONGEST_WAIT = 3_000;

/** Where images for another processor run all the same, it would come with each of them. */
const PLATFORM_WARNING = "The requested image's platform";

const allContainers = fromStore(containersInfos);

/** The form for one image, from what the image proposes to the container that the engine makes of it. */
export class RunImageForm {
  readonly fields: RunForm;
  /** Of the image's engine, to share their networking. */
  networks: readonly NetworkInfo[] = $state.raw([]);
  containers: readonly ContainerInfoUI[] = $state.raw([]);
  isCreating = $state(false);
  /** Why the container was not created. */
  error = $state('');

  /** Why the container can't have its name. */
  readonly nameError = $derived.by(() => {
    const name = this.fields.basic.containerName;
    // While it is created, the name that is taken is its own.
    const isTaken =
      !this.isCreating && getContainers(this.engine.engineId).some(({ names }) => names.includes(`/${name}`));
    return isTaken
      ? `The name ${name} already exists. Please choose another name or leave blank to generate a name.`
      : '';
  });
  readonly isBlocked = $derived.by(() => {
    const { containerPortMapping, hostContainerPortMappings } = this.fields.basic;
    const mappings = [...containerPortMapping, ...hostContainerPortMappings];
    return this.nameError !== '' || mappings.some(({ hostPort }) => hostPort.error);
  });

  #marksGaps = $state(false);
  /** What rows lack that are half filled in, which is normal until the user asks for the container. */
  readonly gaps = $derived.by(() => (this.#marksGaps ? findGaps(this.fields) : new Map<object, Gap>()));

  readonly portCheck = new HostPortCheck(port => this.#checkPort(port));

  private constructor(
    private readonly image: RunnableImage,
    /** The engine's record of the image, which also says which engine that is. */
    readonly engine: ImageInspectInfo,
    ports: PortMapping[],
  ) {
    this.fields = $state(createRunForm(engine.Config, ports));
  }

  static async open(image: RunnableImage): Promise<RunImageForm> {
    const info = await window.getImageInspect(image.engineId, image.id);
    const taken = getPublishedPorts(image.engineId).map(({ PublicPort = 0 }) => PublicPort);
    const ports = await proposePorts(Object.keys(info.Config.ExposedPorts ?? {}), window, taken);
    return new RunImageForm(image, info, ports);
  }

  /** Finds what the container can share the networking of. The form can be used before, and without. */
  async loadNetworking(): Promise<void> {
    const { networking } = this.fields;
    const isOfEngine = ({ engineId }: { engineId: string }): boolean => engineId === this.engine.engineId;
    const utils = new ContainerUtils();
    await Promise.all([
      window.listNetworks().then(networks => {
        this.networks = networks.filter(isOfEngine);
        networking.networkingModeUserNetwork = getDefaultNetwork(this.networks);
      }),
      window.listContainers().then(containers => {
        this.containers = containers.filter(isOfEngine).map(container => utils.getContainerInfoUI(container));
        networking.networkingModeUserContainer = getDefaultContainer(this.containers);
      }),
    ]);
  }

  /**
   * Resolves with the page to go on to, for which the form is left; with nothing when there is no container, for which `error`
   * has the reason.
   */
  async create(start: boolean): Promise<NavigationRequest | undefined> {
    // A second press while the engine is at work would make a second container.
    if (this.isCreating) return undefined;
    this.isCreating = true;
    this.error = '';
    // Gone for a moment, a reason that is the same again is shown anew.
    await tick();
    try {
      const gaps = Array.from(findGaps(this.fields).values(), ({ part, tab }) => `${part} (${tab} tab)`);
      this.#marksGaps = gaps.length > 0;
      if (this.#marksGaps) {
        throw new Error(`Complete or empty the rows in which something is missing: ${gaps.join(', ')}`);
      }
      const fields = $state.snapshot(this.fields);
      // A range that isn't to be published: the image itself exposes it.
      fields.basic.containerPortMapping = fields.basic.containerPortMapping.filter(
        ({ hostPort, containerPort }) => hostPort.port || !parsePortRange(containerPort),
      );
      const options = buildContainerCreateOptions(fields, this.image, this.engine.Config);
      // The next try needs the name.
      const removesUnstarted = true;
      const { id, warnings = [] } = await window.createAndStartContainer(
        this.engine.engineId,
        { ...options, start },
        removesUnstarted,
      );
      // Its pages are empty for a container that the store doesn't know, and its terminal until it is known to run.
      const isKnown = (container: ContainerInfoUI): boolean =>
        container.id === id && !(start && container.state === 'CREATED');
      const find = (containers: readonly ContainerInfoUI[]) => containers.find(isKnown);
      const container = await waitForRecord(containersStore, find, LONGEST_WAIT);
      notifyOfWarnings(container?.name ?? id.slice(0, 12), warnings);
      return this.#getNextPage(id, start);
    } catch (error: unknown) {
      // It may quote a line of an environment file, and so a secret, which is for the user's eyes alone.
      const hasFiles = this.fields.basic.environmentFiles.some(Boolean);
      console.error('Error while creating container', hasFiles ? 'with environment files' : error);
      this.error = messageOf(error);
      this.isCreating = false;
      return undefined;
    }
  }

  dispose(): void {
    this.portCheck.dispose();
  }

  async #checkPort(port: string): Promise<void> {
    const number = Number(port);
    const isPublished = getPublishedPorts(this.engine.engineId).some(
      ({ PublicPort, Type }) => PublicPort === number && Type === 'tcp',
    );
    if (isPublished) throw new Error(`Port ${port} is already in use.`);
    const needsRights = Number.isInteger(number) && number > 0 && number < FIRST_FOR_EVERYBODY;
    // Docker's engines have them, unlike this application, which can't try such a port.
    if (needsRights && this.engine.engineType === 'docker') return;
    await window.isFreePort(port);
  }

  #getNextPage(id: string, start: boolean): NavigationRequest {
    const { useTty, useInteractive } = this.fields.advanced;
    if (!start) return { page: NavigationPage.CONTAINER_SUMMARY, parameters: { id } };
    if (useTty && useInteractive) return { page: NavigationPage.CONTAINER_TTY, parameters: { id } };
    return { page: NavigationPage.CONTAINERS };
  }
}

function notifyOfWarnings(name: string, warnings: readonly string[]): void {
  const unexpected = warnings.filter(warning => !warning.startsWith(PLATFORM_WARNING));
  if (unexpected.length === 0) return;
  // The page shows no more than a notification's title at first.
  const title = `Container ${name}: ${unexpected.join('. ')}`;
  window
    .addNotification({ extensionId: 'core', type: 'warn', title })
    .catch((error: unknown) => console.error(`Unable to notify of a warning. ${title}`, error));
}

function getContainers(engineId: string): ContainerInfoUI[] {
  return allContainers.current.filter(container => container.engineId === engineId);
}

/** An engine in a virtual machine, or on another one, has ports that this machine knows nothing of. */
function getPublishedPorts(engineId: string): ContainerPort[] {
  return getContainers(engineId).flatMap(({ ports }) => ports);
}
