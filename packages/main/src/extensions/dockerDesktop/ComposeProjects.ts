import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import { toDockerHost } from '@velkor-desktop/system/toDockerHost';
import { inject, injectable } from 'inversify';
import { ContainerProviderRegistry } from '../../engines/ContainerProviderRegistry.ts';
import { Exec } from '../../exec/Exec.ts';
import { Host } from '../../host/Host.ts';
import { isMac, isWindows } from '../../host/platform.ts';
import { RELAY_SERVICE } from './enhanceCompose.ts';

const PROJECT_LABEL = 'com.docker.compose.project';
const START_TIMEOUT = 30_000;
const CHECK_INTERVAL = 1000;
const ENGINE_PATIENCE = 5000;

/** Runs the backends of Docker Desktop extensions, each a compose project on the first running engine. */
@injectable()
export class ComposeProjects {
  constructor(
    @inject(Exec) private readonly exec: Pick<Exec, 'exec'>,
    @inject(ContainerProviderRegistry)
    private readonly engines: Pick<
      ContainerProviderRegistry,
      'connections' | 'containerListings' | 'images' | 'imageTransfers'
    >,
    @inject(Host) private readonly host: Host,
  ) {}

  /** The program for compose projects, where one is installed that works. */
  async findComposeBinary(): Promise<string | undefined> {
    const path = await this.#findInstalled();
    return path && (await this.#askVersion(path)) === undefined ? undefined : path;
  }

  /** Of several, an old one often comes first, which can't take over what the others have started. */
  async #findInstalled(): Promise<string | undefined> {
    if (isWindows(this.host)) return 'docker-compose.exe';
    const folders = isMac(this.host)
      ? ['/usr/local/bin', '/opt/homebrew/bin']
      : ['/usr/bin', '/usr/local/bin'];
    // Most often it comes as a plug-in of the docker program, which runs by itself, too.
    const plugins = ['/usr/libexec/docker', '/usr/lib/docker', join(this.host.homeFolder, '.docker')];
    const installed = [...folders, ...plugins.map(folder => join(folder, 'cli-plugins'))]
      .map(folder => join(folder, 'docker-compose'))
      .filter(existsSync);
    if (installed.length > 1) {
      for (const path of installed) {
        if (/version (?!v?1\.)/.test((await this.#askVersion(path)) ?? '')) return path;
      }
    }
    return installed[0];
  }

  /** Answers nothing when the program doesn't work. */
  async #askVersion(path: string): Promise<string | undefined> {
    try {
      const { stdout } = await askProgram(token => this.exec.exec(path, ['--version'], { token }));
      return stdout;
    } catch (error: unknown) {
      console.warn(`${path} does not work`, error);
      return undefined;
    }
  }

  /** Gives the engine the extension's own image, which can take minutes. `startVM` tries again what has failed. */
  async pull(extensionId: string, image: string, signal?: AbortSignal): Promise<void> {
    await this.#tryPull(await this.#findEngine(getComposeProjectNameFromId(extensionId)), image, signal);
  }

  /** Starts what doesn't run yet, or has changed. The image is the extension's own. */
  async startVM(extensionId: string, composeFile: string, image?: string): Promise<void> {
    await this.#compose(extensionId, composeFile, [['up', '-d', '--remove-orphans']], image);
  }

  /** For good: only what the extension keeps in volumes with a name is left. */
  async stop(extensionId: string, composeFile: string): Promise<void> {
    await this.#compose(extensionId, composeFile, [['rm', '--stop', '--force', '-v'], ['down']]);
  }

  /** Waits until the page can reach the backend. */
  async waitForRunningState(extensionId: string, timeout = START_TIMEOUT): Promise<void> {
    const deadline = performance.now() + timeout;
    while (!(await this.isRelayRunning(extensionId))) {
      if (performance.now() > deadline) {
        throw new Error(`The ${RELAY_SERVICE} service is not running after ${timeout}ms`);
      }
      await sleep(CHECK_INTERVAL);
    }
  }

  /** The engine knows; what the program tells of its projects differs with its version. One that is silent holds up no page. */
  async isRelayRunning(extensionId: string): Promise<boolean> {
    const project = getComposeProjectNameFromId(extensionId);
    const label = [`${PROJECT_LABEL}=${project}`, `com.docker.compose.service=${RELAY_SERVICE}`];
    const abortSignal = AbortSignal.timeout(ENGINE_PATIENCE);
    const questions = this.engines.connections.attached.map(async ({ api }) => {
      const containers = await api.listContainers({ filters: { label }, abortSignal });
      if (!containers.some(({ State }) => State === 'running')) throw new Error(`${project} isn't here`);
    });
    return Promise.any(questions).then(
      () => true,
      () => false,
    );
  }

  /** Compose knows only the logins of the docker program, which may do where the application's don't. */
  async #tryPull(connection: ContainerConnectionRef, image: string, signal?: AbortSignal): Promise<void> {
    const { images, imageTransfers } = this.engines;
    try {
      if (await images.resolveImage(connection, image)) return;
      await imageTransfers.pullImage(connection, image, () => {}, undefined, signal && { signal });
    } catch (error: unknown) {
      console.warn(`Unable to pull ${image}`, error);
    }
  }

  async #compose(
    extensionId: string,
    composeFile: string,
    commands: string[][],
    image?: string,
  ): Promise<void> {
    const program = await this.#findInstalled();
    if (!program) throw new Error('Unable to find docker-compose binary');
    const project = getComposeProjectNameFromId(extensionId);
    const engine = await this.#findEngine(project);
    if (image) await this.#tryPull(engine, image);
    const env = { DOCKER_HOST: toDockerHost(engine.endpoint.socketPath) };
    for (const command of commands) {
      await this.exec.exec(program, ['-p', project, ...command], { env, cwd: dirname(composeFile) });
    }
  }

  /** The one that has the project already: by now another one may be the first. */
  async #findEngine(project: string): Promise<ContainerConnectionRef> {
    const { connections, containerListings } = this.engines;
    const labelled = await containerListings.listSimpleContainersByLabel(PROJECT_LABEL, project);
    // Any image can have the label, but none gives its containers their names.
    const container = labelled.find(({ Names }) => Names.some(name => name.startsWith(`/${project}`)));
    return container
      ? connections.getMatchingProvider(container.engineId).connection
      : connections.getFirstRunningConnection()[0];
  }
}

export function getComposeProjectNameFromId(extensionId: string): string {
  return `velkor-desktop-ext-${extensionId.toLowerCase().replaceAll(/[^a-z0-9-]/g, '-')}`;
}
