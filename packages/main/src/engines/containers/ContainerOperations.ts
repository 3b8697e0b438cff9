import { stat } from 'node:fs/promises';
import { hostname } from 'node:os';
import { isAbsolute } from 'node:path';
import type {
  ContainerCreateOptions,
  CreatedContainer,
} from '@velkor-desktop/core-api/container-create-options';
import type { ContainerInspectInfo } from '@velkor-desktop/core-api/container-info';
import type { ContainerConnectionRef, EngineObjectRef } from '@velkor-desktop/core-api/engine-info';
import { splitImageName } from '@velkor-desktop/core-api/images/splitImageName';
import { inTurns } from '@velkor-desktop/core-api/inTurns';
import { isOneOff } from '@velkor-desktop/core-api/isOneOff';
import type { VelkorContainerSpec } from '@velkor-desktop/core-api/velkor-container-spec';
import type Dockerode from 'dockerode';
import { errorCode } from '../../errors/errorCode.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { ArchiveFiles } from '../archives/ArchiveFiles.ts';
import { unlessGone } from '../client/unlessGone.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { originOf } from '../connections/originOf.ts';
import { completeProgress } from '../images/completeProgress.ts';
import { trackOperation, withoutEngineText } from '../trackOperation.ts';
import type { ContainerAttachments } from './ContainerAttachments.ts';
import { convertPortBindings } from './convertPortBindings.ts';
import { EnvfileParser } from './EnvfileParser.ts';
import { parseEnvironment } from './parseEnvironment.ts';
import { refuseLostProtection } from './refuseLostProtection.ts';
import { stopAndRemove } from './stopAndRemove.ts';
import { toVelkorContainerSpec } from './toVelkorContainerSpec.ts';

/** What the virtual machine of Docker Desktop calls itself. */
const DOCKER_DESKTOP = 'docker-desktop';

/** What can be done with containers, one or many. */
export class ContainerOperations {
  readonly #envfileParser = new EnvfileParser();

  constructor(
    private readonly connections: EngineConnections,
    private readonly attachments: ContainerAttachments,
    private readonly telemetry: UsageTracker,
    private readonly files: ArchiveFiles,
  ) {}

  getEnvFileParser(): EnvfileParser {
    return this.#envfileParser;
  }

  startContainer(engineId: string, id: string, abortController?: AbortController): Promise<void> {
    return this.#run('startContainer', engineId, id, async container => {
      await this.attachments.attachToContainer(engineId, id);
      await container.start({ abortSignal: abortController?.signal });
    });
  }

  stopContainer(engineId: string, id: string, abortController?: AbortController): Promise<void> {
    return this.#run('stopContainer', engineId, id, container =>
      container.stop({ abortSignal: abortController?.signal }),
    );
  }

  restartContainer(engineId: string, id: string, abortController?: AbortController): Promise<void> {
    return this.#run('restartContainer', engineId, id, async container => {
      await this.attachments.attachToContainer(engineId, id);
      await container.restart({ abortSignal: abortController?.signal });
    });
  }

  unpauseContainer(engineId: string, id: string, abortController?: AbortController): Promise<void> {
    return this.#run('unpauseContainer', engineId, id, container =>
      container.unpause({ abortSignal: abortController?.signal }),
    );
  }

  /** Running or not. That it has gone by itself, or that somebody else was faster, is no failure. */
  deleteContainer(engineId: string, id: string, abortController?: AbortController): Promise<void> {
    return this.#run('deleteContainer', engineId, id, container =>
      unlessGone(stopAndRemove(container, abortController?.signal)),
    );
  }

  startContainersByLabel(engineId: string, label: string, value: string): Promise<void> {
    return this.#runByLabel(
      'startContainersByLabel',
      engineId,
      `${label}=${value}`,
      async ({ Id, State, Labels }) => {
        if (isOneOff(Labels)) return;
        if (State === 'paused') await this.unpauseContainer(engineId, Id);
        else if (!isActive(State)) await this.startContainer(engineId, Id);
      },
      true,
    );
  }

  stopContainersByLabel(
    engineId: string,
    label: string,
    value: string,
    abortController?: AbortController,
  ): Promise<void> {
    return this.#runByLabel('stopContainersByLabel', engineId, `${label}=${value}`, async ({ Id, State }) => {
      if (isActive(State)) await this.stopContainer(engineId, Id, abortController);
    });
  }

  restartContainersByLabel(
    engineId: string,
    label: string,
    value: string,
    abortController?: AbortController,
  ): Promise<void> {
    return this.#runByLabel(
      'restartContainersByLabel',
      engineId,
      `${label}=${value}`,
      async ({ Id, Labels }) => {
        if (!isOneOff(Labels)) await this.restartContainer(engineId, Id, abortController);
      },
      true,
    );
  }

  deleteContainersByLabel(
    engineId: string,
    label: string,
    value: string,
    abortController?: AbortController,
  ): Promise<void> {
    return this.#runByLabel('deleteContainersByLabel', engineId, `${label}=${value}`, ({ Id }) =>
      this.deleteContainer(engineId, Id, abortController),
    );
  }

  /** Removes the containers that don't run. */
  pruneContainers(engineId: string): Promise<Dockerode.PruneContainersInfo> {
    return trackOperation(this.telemetry, 'pruneContainers', async () =>
      this.connections.getMatchingEngine(engineId).pruneContainers(),
    );
  }

  async getContainerInspect(engineId: string, id: string): Promise<ContainerInspectInfo> {
    try {
      const provider = this.connections.getMatchingProvider(engineId, 'container');
      return { ...(await provider.api.getContainer(id).inspect()), ...originOf(provider) };
    } catch (error: unknown) {
      this.telemetry.track('containerInspect.error', { error: withoutEngineText(error) });
      throw error;
    }
  }

  /** Creates the container and, unless the options say otherwise, starts it. One that doesn't start stays, with its settings. */
  createContainer(
    engineId: string,
    options: ContainerCreateOptions,
    removesUnstarted = false,
  ): Promise<CreatedContainer> {
    return trackOperation(this.telemetry, 'createContainer', async () => {
      const { EnvFiles = [], start = true, ...rest } = options;
      const environment = await this.#envfileParser.parseEnvFiles(EnvFiles);
      const Env = environment.length > 0 ? [...(rest.Env ?? []), ...environment] : rest.Env;
      const { container, warnings } = await this.#create(engineId, { ...rest, Env });
      if (!start) return { id: container.id, engineId, warnings };
      try {
        // Before the start, or the first output would be lost.
        await this.attachments.attachToContainer(engineId, container.id, options);
        await container.start();
      } catch (error: unknown) {
        if (removesUnstarted) {
          await unlessGone(container.remove({ v: true })).catch(reason =>
            console.warn(`Unable to remove container ${container.id}, which did not start`, reason),
          );
        }
        throw error;
      }
      return { id: container.id, engineId, warnings };
    });
  }

  /**
   * Whether the engine would make an empty folder of the path for a container, as nothing is there. Only one on this computer
   * is known to, if need be from a virtual machine that has its folders.
   */
  async createsHostPath(engineId: string, path: string): Promise<boolean> {
    const obstacle = isAbsolute(path) && (await stat(path).then(() => undefined, errorCode));
    if (obstacle !== 'ENOENT') return false;
    const { api, connection } = this.connections.getMatchingProvider(engineId, 'container');
    return Boolean(connection.vmType) || [hostname(), DOCKER_DESKTOP].includes((await api.info()).Name);
  }

  /** Creates a container like another one, which may be on another engine. */
  replicateVelkorContainer(
    source: EngineObjectRef,
    target: { engineId: string },
    overrides: VelkorContainerSpec,
  ): Promise<{ Id: string }> {
    return trackOperation(this.telemetry, 'replicateVelkorContainer', async () => {
      const client = this.connections.getMatchingVelkorEngineLibVelkor(target.engineId);
      const { Name, Config, HostConfig, Mounts } = await this.getContainerInspect(source.engineId, source.id);
      refuseLostProtection(Name.slice(1), HostConfig.SecurityOpt);
      return client.createVelkorContainer({
        command: Config.Cmd ?? undefined,
        entrypoint: toList(Config.Entrypoint),
        env: parseEnvironment(Config.Env ?? []),
        image: Config.Image ?? undefined,
        user: Config.User ?? undefined,
        work_dir: Config.WorkingDir ?? undefined,
        cap_add: HostConfig.CapAdd ?? undefined,
        cap_drop: HostConfig.CapDrop ?? undefined,
        privileged: HostConfig.Privileged ?? undefined,
        read_only_filesystem: HostConfig.ReadonlyRootfs ?? undefined,
        mounts: [
          ...Mounts.filter(mount => mount.Type !== 'volume').map(mount => ({
            ...mount,
            ...keepOptions(mount),
          })),
          // Docker names these apart from the others.
          ...Object.entries(HostConfig.Tmpfs ?? {}).map(([Destination, options]) => ({
            ...{ Type: 'tmpfs', Source: 'tmpfs', Destination },
            Options: options.split(',').filter(Boolean),
          })),
        ],
        volumes: Mounts.filter(mount => mount.Type === 'volume').map(mount => ({
          Name: mount.Name ?? '',
          Dest: mount.Destination,
          // Engines label volumes by themselves.
          ...keepOptions({ RW: mount.RW }),
        })),
        terminal: Config.Tty ?? undefined,
        stdin: Config.OpenStdin ?? undefined,
        // A pod has the ports of all its containers.
        portmappings: overrides.pod
          ? undefined
          : convertPortBindings(HostConfig.PortBindings ?? undefined, source.id),
        ...overrides,
      });
    });
  }

  /** Writes the container's file system as a tar archive. */
  async exportContainer(
    engineId: string,
    { id, outputTarget }: { id: string; outputTarget: string },
  ): Promise<void> {
    const { api } = this.connections.getMatchingProvider(engineId, 'container');
    await this.files.write(await api.exportContainer(id), outputTarget);
  }

  /** Makes an image of a container's exported file system. */
  async importContainer({
    provider,
    archivePath,
    imageTag,
  }: {
    provider: ContainerConnectionRef;
    archivePath: string;
    imageTag: string;
  }): Promise<void> {
    const client = this.connections.getMatchingEngineFromConnection(provider);
    // Engines make an empty image of it.
    if ((await stat(archivePath)).size === 0) throw new Error(`${archivePath} is empty`);
    const { repository: repo, tag = 'latest' } = splitImageName(imageTag);
    await completeProgress(await client.importImage(archivePath, { repo, tag }));
  }

  async #create(
    engineId: string,
    options: ContainerCreateOptions,
  ): Promise<{ container: Dockerode.Container; warnings?: string[] }> {
    if (!needsVelkorApi(options)) {
      const { HealthCheck: Healthcheck, ...rest } = options;
      const { api } = this.connections.getMatchingProvider(engineId, 'container');
      // Extensions without types also call it as engines do.
      const { Id, Warnings } = await api.requestContainer({ Healthcheck, ...rest });
      return { container: api.getContainer(Id), warnings: Warnings ?? [] };
    }
    const { api, libvelkorApi } = this.connections.getMatchingVelkorEngine(engineId);
    const { Id } = await libvelkorApi.createVelkorContainer(toVelkorContainerSpec(options));
    return { container: api.getContainer(Id) };
  }

  #run(
    name: string,
    engineId: string,
    id: string,
    operation: (container: Dockerode.Container) => Promise<unknown>,
  ): Promise<void> {
    return trackOperation(this.telemetry, name, async () => {
      await operation(this.connections.getMatchingContainer(engineId, id));
    });
  }

  /**
   * Runs the operation for all containers of the engine that have the label, and fails with the first failure.
   * @param takesTurns whether a container waits for those that it needs
   */
  #runByLabel(
    name: string,
    engineId: string,
    label: string,
    operation: (container: Dockerode.ContainerInfo) => Promise<void>,
    takesTurns = false,
  ): Promise<void> {
    return trackOperation(this.telemetry, name, async () => {
      const client = this.connections.getMatchingEngine(engineId);
      const listed = await client.listContainers({ all: true, filters: { label: [label] } });
      const containers = listed.map(info => ({
        engineId,
        id: info.Id,
        names: info.Names,
        labels: info.Labels,
        info,
      }));
      const run = ({ info }: { info: Dockerode.ContainerInfo }): Promise<void> => operation(info);
      const inspect = this.getContainerInspect.bind(this);
      const operations = containers.map(takesTurns ? inTurns(containers, inspect, run) : run);
      // Others may fail only because this one did.
      const firstFailure = Promise.all(operations);
      // Who hears of one that failed is to find the others done.
      await Promise.allSettled([firstFailure, ...operations]);
      await firstFailure;
    });
  }
}

/** Docker's API knows neither pods nor these secrets, nor graphics processors by this name. */
function needsVelkorApi({ pod, Secrets = [], SecretEnv = {}, HostConfig }: ContainerCreateOptions): boolean {
  return (
    Boolean(pod) ||
    Secrets.length > 0 ||
    Object.keys(SecretEnv).length > 0 ||
    Boolean(HostConfig?.Devices?.some(device => device.PathOnHost === 'nvidia.com/gpu=all'))
  );
}

/** What its engine starts again and again is to be stopped too. */
function isActive(state: string): boolean {
  return state === 'running' || state === 'restarting';
}

function toList(value: string | string[] | null | undefined): string[] | undefined {
  return typeof value === 'string' ? [value] : (value ?? undefined);
}

/** The engine overlooks what Docker's description of a mount says about writing, and about the SELinux label. */
function keepOptions({ RW, Mode = '' }: { RW: boolean; Mode?: string }): { Options?: string[] } {
  const labels = Mode.split(',').filter(option => option.toLowerCase() === 'z');
  const Options = [...(RW ? [] : ['ro']), ...labels];
  return Options.length > 0 ? { Options } : {};
}
