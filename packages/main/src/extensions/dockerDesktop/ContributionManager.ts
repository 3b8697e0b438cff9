import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { ContributionInfo } from '@velkor-desktop/core-api/contribution-info';
import { WEBVIEW_HOST } from '@velkor-desktop/core-api/webview-host';
import { inject, injectable } from 'inversify';
import { Directories } from '../../directories/Directories.ts';
import { ContainerProviderRegistry } from '../../engines/ContainerProviderRegistry.ts';
import { getBase64Image } from '../../icons/getBase64Image.ts';
import type { ContributedPages } from '../../navigation/NavigationTargets.ts';
import { WebviewHttpServer } from '../../webviews/WebviewHttpServer.ts';
import { endInterruptedInstallations, removeInstallation } from '../installation/InstallationFolder.ts';
import { toFolderName } from '../toFolderName.ts';
import { type BackendAccess, BackendFiles } from './BackendFiles.ts';
import { ComposeProjects } from './ComposeProjects.ts';
import { identifierOf, loadMetadata, resolveIn } from './ExtensionMetadata.ts';
import { toBackendMark } from './enhanceCompose.ts';

const EMPTY_ICON = `data:image/svg+xml;base64,${Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>').toString('base64')}`;

/** The installed extensions that were made for Docker Desktop: their pages, and their backends. */
@injectable()
export class ContributionManager implements ContributedPages {
  #contributions: ContributionInfo[] = [];
  /** The folders of the extensions that are being installed, again for each time. */
  readonly #occupied: string[] = [];

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(Directories) private readonly directories: Pick<Directories, 'getContributionStorageDir'>,
    @inject(ContainerProviderRegistry)
    private readonly engines: Pick<ContainerProviderRegistry, 'connections'>,
    @inject(ComposeProjects) private readonly composeProjects: ComposeProjects,
    @inject(WebviewHttpServer) private readonly server: WebviewHttpServer,
  ) {}

  async init(): Promise<void> {
    const folder = this.directories.getContributionStorageDir();
    await mkdir(folder, { recursive: true });
    await endInterruptedInstallations(folder);
    await this.scan();
    this.startVMs().catch((error: unknown) => console.error('unable to start VMs', error));
  }

  /** Finds out anew which extensions there are. One that is damaged keeps no other from being shown. */
  async scan(): Promise<void> {
    const storage = this.directories.getContributionStorageDir();
    const entries = await readdir(storage, { withFileTypes: true });
    const folders = entries
      .filter(entry => entry.isDirectory() && !entry.name.startsWith('.'))
      .sort((one, other) => one.name.localeCompare(other.name));
    const found = await Promise.all(
      folders.map(async ({ name }) => {
        try {
          return await this.#load(join(storage, name));
        } catch (error: unknown) {
          console.error(`Unable to load the Docker Desktop extension in ${name}`, error);
          return [];
        }
      }),
    );
    this.#contributions = found.flat().reduce(addUnderOwnName, []);
    this.apiSender.send('contribution-register', this.#contributions);
  }

  listContributions(): ContributionInfo[] {
    return this.#contributions;
  }

  /** The folder of the programs that the extension runs on the host. */
  getExtensionPath(extensionId: string): string | undefined {
    return this.#find(extensionId)?.hostEnvPath;
  }

  async getBackendAccess(extensionId: string): Promise<BackendAccess> {
    const { vmServicePort: port, storagePath = '' } = this.#find(extensionId) ?? {};
    if (port === undefined) throw new Error(`The extension ${extensionId} has no backend service`);
    // While it is down, another program can have its port: older installations have no key by which to notice.
    if (!(await this.composeProjects.isRelayRunning(extensionId))) {
      throw new Error(`The backend service of the extension ${extensionId} is not running`);
    }
    return { port, key: await new BackendFiles(storagePath).readKey() };
  }

  /** By which the container with the extension's backend is known. Older installations have none. */
  async getBackendMark(extensionId: string): Promise<string | undefined> {
    const storagePath = this.#find(extensionId)?.storagePath;
    const key = storagePath && (await new BackendFiles(storagePath).readKey());
    return key && toBackendMark(extensionId, key);
  }

  /** Starts the backends of all extensions, as soon as there is an engine for them. */
  async startVMs(): Promise<void> {
    if (!this.#contributions.some(({ vmCustomizedComposeFile }) => vmCustomizedComposeFile)) return;
    await this.#waitForAContainerConnection();
    const extensions = new Map(this.#contributions.map(page => [page.extensionId, page]));
    for (const [extensionId, { vmCustomizedComposeFile: composeFile, storagePath }] of extensions) {
      try {
        if (!composeFile) continue;
        const image = await new BackendFiles(storagePath).readImage();
        await this.composeProjects.startVM(extensionId, composeFile, image);
      } catch (error: unknown) {
        console.error(`Unable to start the backend of ${extensionId}`, error);
      }
    }
  }

  async deleteExtension(extensionId: string): Promise<void> {
    const contribution = this.#find(extensionId);
    if (!contribution) throw new Error(`Unable to find the extension ${extensionId}`);
    const { storagePath, vmCustomizedComposeFile } = contribution;
    if (this.#occupied.includes(storagePath)) {
      throw new Error(
        `Extension ${extensionId} is being updated. Cancel that task, or wait until it has ended`,
      );
    }
    if (vmCustomizedComposeFile) await this.composeProjects.stop(extensionId, vmCustomizedComposeFile);
    await removeInstallation(storagePath);
    await this.scan();
    this.apiSender.send('contribution-unregister', contribution);
  }

  /** An extension that is deleted while the image brings another version of it would be back afterwards. */
  async refuseDeletionDuring<Result>(
    reference: string,
    installation: () => Promise<Result>,
  ): Promise<Result> {
    const folder = join(this.directories.getContributionStorageDir(), toFolderName(reference));
    this.#occupied.push(folder);
    try {
      return await installation();
    } finally {
      this.#occupied.splice(this.#occupied.indexOf(folder), 1);
    }
  }

  #find(extensionId: string): ContributionInfo | undefined {
    return this.#contributions.find(contribution => contribution.extensionId === extensionId);
  }

  async #waitForAContainerConnection(): Promise<void> {
    const { connections } = this.engines;
    if (connections.attached.length > 0) return;
    console.debug(
      'Wait for a running container engine to start. Was not able to grab a running engine. Will wait the next provider change',
    );
    const { promise, resolve } = Promise.withResolvers<unknown>();
    const subscription = connections.onApiAttached(resolve);
    await promise;
    subscription.dispose();
  }

  async #load(folder: string): Promise<ContributionInfo[]> {
    const metadata = await loadMetadata(folder);
    const { description = '', publisher = '', version = '', icon, ui = {} } = metadata;
    const iconPath = icon && resolveIn(folder, icon);
    const image = iconPath ? getBase64Image(iconPath) : EMPTY_ICON;
    if (!image) throw new Error(`Invalid icon path : ${iconPath}`);
    const backend = await new BackendFiles(folder).read();
    return Object.entries(ui).map(([id, { title, root, src }]) => ({
      id,
      extensionId: identifierOf(metadata),
      description,
      displayName: title,
      publisher,
      version,
      name: title,
      type: 'docker',
      uiUri: this.#publish(resolveIn(folder, root), src),
      icon: image,
      ...backend,
      hostEnvPath: join(folder, 'host'),
      storagePath: folder,
    }));
  }

  /** The page keeps its origin, and with it what it has stored, as long as the extension stays in its folder. */
  #publish(root: string, file: string): string {
    const hash = createHash('sha256').update(root).digest('hex');
    const uuid = [
      hash.slice(0, 8),
      hash.slice(8, 12),
      hash.slice(12, 16),
      hash.slice(16, 20),
      hash.slice(20, 32),
    ].join('-');
    this.server.publish(uuid, root);
    const page = new URL(`http://${uuid}.${WEBVIEW_HOST}:${this.server.port}`);
    // Only a path: by the host and the query the page could be somebody else's, or pose as another extension's.
    page.pathname = existsSync(join(root, file)) ? file : file.replace(/[?#].*/s, '');
    return page.href;
  }
}

/** Pages are found by their names, which two extensions can have chosen alike. */
function addUnderOwnName(others: ContributionInfo[], page: ContributionInfo): ContributionInfo[] {
  const isTaken = others.some(({ name }) => name === page.name);
  return [...others, isTaken ? { ...page, name: `${page.name} (${page.extensionId} ${page.id})` } : page];
}
