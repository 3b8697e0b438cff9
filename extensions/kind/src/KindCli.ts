/*
 * Finds, installs and runs the kind program. The constructor describes the tool to the installer
 * classes and starts looking for a system copy without making its caller wait. find() waits for
 * that first look, then refreshes the tool, so its answer can change from call to call. runFor()
 * builds on find() and adds the environment that suits the cluster's engine.
 */
import { type Provider, process, provider, type RunOptions } from '@velkor-desktop/api';
import { toEngineId } from '@velkor-desktop/core-api/engine-info';
import { GitHubReleases } from '@velkor-desktop/tool-installer/GitHubReleases';
import { getHostPlatform } from '@velkor-desktop/tool-installer/HostPlatform';
import { ManagedTool } from '@velkor-desktop/tool-installer/ManagedTool';
import type { ToolDescription } from '@velkor-desktop/tool-installer/ToolDescription';
import { ToolDownload } from '@velkor-desktop/tool-installer/ToolDownload';
import { ToolFinder } from '@velkor-desktop/tool-installer/ToolFinder';
import { product } from '../package.json';
import { getKindEnvironment } from './getKindEnvironment.ts';
import type { KindCluster } from './KindCluster.ts';
import { parseKindVersion } from './parseKindVersion.ts';

/** The program `kind`, which the user may have, or lets the extension install. */
export class KindCli {
  readonly #tool: ManagedTool;
  readonly #registration: Promise<void>;

  constructor(storagePath: string, kindProvider: Provider) {
    const releases = new GitHubReleases('kubernetes-sigs/kind');
    // The releases of kind say amd64 where Node says x64, which leads to file names such as
    // kind-linux-amd64.
    const platform = getHostPlatform({ x64: 'amd64' });
    const description: ToolDescription = {
      key: 'kind',
      name: 'kind',
      displayName: 'Kind',
      description: product.kindMarkdown,
      versionArguments: ['--version'],
      parseVersion: parseKindVersion,
      isSystemCopyOptional: true,
      getLatestReleases: () => releases.grabLatestsReleasesMetadata(),
      findProgram: release => releases.findProgram(release, `kind-${platform.os}-${platform.arch}`, platform),
    };
    const download = new ToolDownload(description, storagePath);
    const finder = new ToolFinder(description, download);
    this.#tool = new ManagedTool(description, download, finder, kindProvider, async () => {});
    this.#registration = finder.askSystem().then(answer => this.#tool.registerCLITool(answer));
    // Logs the failure and keeps it from being an unhandled rejection. The field still holds the
    // original promise, so find() rejects as well.
    this.#registration.catch((error: unknown) => console.error('Unable to look for kind', error));
  }

  /** Answers where the program is now; nothing when it isn't installed. */
  async find(): Promise<string | undefined> {
    // Without this wait, a call soon after the start could miss a system copy that is still being
    // looked for.
    await this.#registration;
    await this.#tool.refresh();
    return this.#tool.path;
  }

  /** Answers where the program is then. */
  installLatestKind(): Promise<string> {
    return this.#tool.installLatest();
  }

  /** Runs the program for a cluster that is there already, on whichever engine. */
  async runFor(
    { name, engineId, engineName }: KindCluster,
    args: string[],
    options?: RunOptions,
  ): Promise<void> {
    const path = await this.find();
    // The first argument serves as the verb: ['delete', 'cluster', ...] gives "Unable to delete
    // kind cluster".
    if (!path) throw new Error(`Unable to ${args[0]} kind cluster ${name}. No kind cli detected`);
    // Compared by id rather than by type, which two engines may share.
    const engine = provider
      .getContainerConnections()
      .find(({ providerId, connection }) => toEngineId(providerId, connection) === engineId);
    if (!engine) throw new Error(`Unable to ${args[0]} kind cluster ${name}. ${engineName} is not running`);
    // Later entries win, so the caller's variables override those of the engine.
    const env = { ...getKindEnvironment(engine.connection), ...options?.env };
    // env has to follow the spread, or options.env would replace the merged variables.
    await process.exec(path, args, { ...options, env });
  }
}
