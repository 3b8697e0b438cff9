/*
 * Asks the engine behind a socket what it is and turns the answers into a status for the page. A
 * status request first reads the server's details under a time limit, then, on macOS, looks for
 * the registered connection to which the socket leads. Failures on this path end as 'unreachable',
 * so callers get a value instead of an error.
 */
import { realpath } from 'node:fs/promises';
import { DockerCompatibilitySettings } from '@velkor-desktop/core-api';
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import type { dockerCompatibility } from '@velkor-desktop/core-api/bridge/dockerCompatibility';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type {
  DockerCompatibilityInfo,
  DockerSocketConnectionInfo,
  DockerSocketServerInfo,
} from '@velkor-desktop/core-api/docker-compatibility-info';
import { inject, injectable } from 'inversify';
import { raceWithTimeout } from '../async/raceWithTimeout.ts';
import { LibvelkorApiExtension } from '../engines/client/LibvelkorApiExtension.ts';
import { Host } from '../host/Host.ts';
import { isMac, isWindows } from '../host/platform.ts';
import { ProviderRegistry } from '../providers/ProviderRegistry.ts';

const WINDOWS_NPIPE = '//./pipe/docker_engine';
const UNIX_SOCKET_PATH = '/var/run/docker.sock';
const TIMEOUT = 10_000;
const { SectionName, Enabled } = DockerCompatibilitySettings;

/** Tells which engine answers where Docker's own tools look for one. */
@injectable()
export class DockerCompatibility implements HandlersOf<typeof dockerCompatibility> {
  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(ProviderRegistry) private readonly providerRegistry: Pick<ProviderRegistry, 'getProviderInfos'>,
    @inject(Host) private readonly host: Host,
  ) {}

  /**
   * Declares the setting only; the status methods below answer whatever its value is.
   */
  init(): void {
    this.configurationRegistry.registerConfigurations([
      {
        id: `preferences.${SectionName}`,
        title: 'Docker Compatibility',
        type: 'object',
        properties: {
          [`${SectionName}.${Enabled}`]: {
            description: 'Enable the section for Docker compatibility.',
            type: 'boolean',
            default: false,
          },
        },
      },
    ]);
  }

  /**
   * macOS takes the Unix path as well.
   */
  getSystemDockerSocketMappingStatus(): Promise<DockerCompatibilityInfo> {
    return this.getSocketStatus(isWindows(this.host) ? WINDOWS_NPIPE : UNIX_SOCKET_PATH);
  }

  async getSocketStatus(socketPath: string): Promise<DockerCompatibilityInfo> {
    try {
      const serverInfo = await raceWithTimeout(readServerInfo(socketPath), TIMEOUT, socketPath);
      // Runs after the server has answered, so a dead socket costs no lookup. If the socket's own
      // path cannot be resolved, the catch below reports 'unreachable', although the server did
      // answer.
      const connectionInfo = isMac(this.host) ? await this.#findConnection(socketPath) : undefined;
      // Spreading undefined adds nothing, so without a connection the result has no connectionInfo
      // key at all.
      return { status: 'running', serverInfo, ...(connectionInfo && { connectionInfo }) };
    } catch {
      return { status: 'unreachable' };
    }
  }

  /** On macOS the socket is a link to that of an engine. */
  async #findConnection(socketPath: string): Promise<DockerSocketConnectionInfo | undefined> {
    const target = await realpath(socketPath);
    const connections = this.providerRegistry
      .getProviderInfos()
      .flatMap(provider => provider.containerConnections.map(connection => ({ provider, connection })));
    for (const { provider, connection } of connections) {
      const { name, displayName, endpoint } = connection;
      // A connection whose socket does not exist resolves to undefined, which never equals the
      // target, so it is passed over and does not end the search. The first match wins.
      if ((await realpath(endpoint.socketPath).catch(() => undefined)) !== target) continue;
      // Names and paths may contain slashes, and so may base64, so each part is encoded twice to
      // stay one segment of the route.
      const route = [provider.internalId, toBase64(name), toBase64(endpoint.socketPath)];
      const link = `/preferences/container-connection/view/${route.map(encodeURIComponent).join('/')}/summary`;
      return { provider: { id: provider.id, name: provider.name }, name, displayName, link };
    }
    return undefined;
  }
}

async function readServerInfo(socketPath: string): Promise<DockerSocketServerInfo> {
  const client = new LibvelkorApiExtension(socketPath);
  // The general information is required: if it fails, the whole reading fails. The other two only
  // help to tell the kinds apart, so their errors become values.
  const [info, velkorVersion, isDocker] = await Promise.all([
    client.info(),
    // Each of the two kinds answers only one of these as expected.
    client
      .velkorInfo()
      .then(({ version }) => version.Version)
      .catch(() => undefined),
    client
      .version()
      .then(({ Components }) => Components.some(({ Name }) => Name === 'Engine'))
      .catch(() => false),
  ]);
  const system = info.OperatingSystem;
  const isVelkor = velkorVersion !== undefined || system === 'velkor';
  // Velkor is decided first and wins when both signs are there. An engine without a Velkor
  // version, without an 'Engine' component and with another system name is 'unknown'.
  return {
    type: isVelkor ? 'velkor' : isDocker || system === 'Docker Desktop' ? 'docker' : 'unknown',
    serverVersion: velkorVersion ?? info.ServerVersion,
    operatingSystem: system,
    osType: info.OSType,
    architecture: info.Architecture,
  };
}

function toBase64(text: string): string {
  return Buffer.from(text).toString('base64');
}
