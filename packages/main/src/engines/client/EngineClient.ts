import type { Duplex, Readable } from 'node:stream';
import Dockerode from 'dockerode';
import { DETACH_KEYS } from './detachKeys.ts';
import { EngineModem, type EngineRequest } from './EngineModem.ts';
import { encodeName } from './encodeName.ts';
import { openPlainStream } from './openPlainStream.ts';
import { parseAnswer } from './parseAnswer.ts';
import { toQueryString } from './toQueryString.ts';

export interface ContainerLogQuery {
  follow?: boolean;
  stdout?: boolean;
  stderr?: boolean;
  /** How many of the last lines are wanted. */
  tail?: number;
  timestamps?: boolean;
  /** Seconds since the Unix epoch. */
  since?: string;
}

interface VolumeSize {
  Name: string;
  UsageData?: { Size: number };
}

/** What an engine says of the space that it takes; the form depends on its version. */
export interface DiskUsage {
  Volumes?: VolumeSize[] | null;
  VolumeUsage?: { Items?: VolumeSize[] | null };
}

export interface ImagePlatform {
  os: string;
  architecture: string;
  variant?: string;
}

/** Speaks with a container engine over its socket. */
export class EngineClient extends Dockerode {
  protected readonly transport: EngineModem;

  constructor(readonly socketPath: string) {
    const transport = new EngineModem(socketPath);
    const options: Dockerode.DockerOptions & { modem: EngineModem } = { modem: transport };
    super(options);
    this.transport = transport;
  }

  override getContainer(id: string): Dockerode.Container {
    return super.getContainer(encodeName(id));
  }

  override getImage(name: string): Dockerode.Image {
    return super.getImage(encodeName(name));
  }

  override getVolume(name: string): Dockerode.Volume {
    return super.getVolume(encodeName(name));
  }

  override getNetwork(id: string): Dockerode.Network {
    return super.getNetwork(encodeName(id));
  }

  override getSecret(id: string): Dockerode.Secret {
    return super.getSecret(encodeName(id));
  }

  /** Unlike the library's way, this one also answers what the engine has to say against the options. */
  async requestContainer(
    options: Dockerode.ContainerCreateOptions,
  ): Promise<{ Id: string; Warnings?: string[] | null }> {
    const answer = await this.transport.fetch({
      method: 'POST',
      path: '/containers/create?',
      options: { ...options },
      statusCodes: { 400: 'bad parameter', 404: 'no such container', 500: 'server error' },
    });
    return parseAnswer(answer);
  }

  /** The log as the engine sends it; it ends with the connection. */
  async openLog(containerId: string, query: ContainerLogQuery, abortSignal?: AbortSignal): Promise<Readable> {
    const path = `/containers/${encodeName(containerId)}/logs${toQueryString(query)}`;
    const stream = await openPlainStream(this.socketPath, path, abortSignal);
    return stream ?? this.transport.stream({ method: 'GET', path, abortSignal });
  }

  /** The terminal of the container's own process. */
  attach(containerId: string): Promise<Duplex> {
    return this.transport.connect({
      method: 'POST',
      path: `/containers/${encodeName(containerId)}/attach?`,
      options: { stream: true, stdin: true, stdout: true, stderr: true, detachKeys: DETACH_KEYS },
      statusCodes: { 404: 'no such container', 500: 'server error' },
    });
  }

  /** An archive of the container's file system. */
  exportContainer(id: string): Promise<Readable> {
    return this.transport.stream({
      method: 'GET',
      path: `/containers/${encodeName(id)}/export`,
      statusCodes: { 404: 'no such container', 500: 'server error' },
    });
  }

  /** An archive of the images, for all platforms that the engine has of them unless one is named. */
  getImages(names: string[], abortSignal?: AbortSignal, platform?: ImagePlatform): Promise<Readable> {
    return this.transport.stream({
      method: 'GET',
      path: `/images/get${toQueryString({ names, platform })}`,
      statusCodes: { 400: 'bad parameter', 500: 'server error' },
      abortSignal,
    });
  }

  /** Also tells what an engine with containerd's image store has of the image for each platform. */
  async inspectImagePlatforms(name: string): Promise<Dockerode.ImageInspectInfo> {
    const answer = await this.transport.fetch({
      method: 'GET',
      path: `/images/${encodeName(name)}/json?`,
      options: { manifests: true },
      statusCodes: { 404: 'no such image', 500: 'server error' },
    });
    return parseAnswer(answer);
  }

  /** A connection on which the engine asks for what it needs in a build. The headers say what it can ask for. */
  openBuildSession(headers: EngineRequest['headers']): Promise<Duplex> {
    return this.transport.connect({
      method: 'POST',
      path: '/session',
      headers: { Upgrade: 'h2c', ...headers },
    });
  }

  /** Builds an image of a packed context folder, or of what the engine gets in a session. The answer tells how it goes. */
  build(
    context: Readable | undefined,
    options: Record<string, unknown>,
    { registryconfig, abortSignal }: Pick<EngineRequest, 'registryconfig' | 'abortSignal'> = {},
  ): Promise<Readable> {
    return this.transport.stream({
      method: 'POST',
      path: '/build?',
      options,
      file: context,
      statusCodes: { 400: 'bad parameter', 500: 'server error' },
      registryconfig,
      abortSignal,
    });
  }

  /** Can take minutes. */
  async measureDisk(): Promise<DiskUsage> {
    const answer = await this.transport.fetch({
      method: 'GET',
      path: '/system/df?',
      // Newer engines otherwise give only the sums.
      options: { verbose: true },
      statusCodes: { 500: 'server error' },
    });
    return parseAnswer(answer);
  }

  /** A sample each second, as JSON. */
  openStats(containerId: string, abortSignal: AbortSignal): Promise<Readable> {
    return this.transport.stream({
      method: 'GET',
      path: `/containers/${encodeName(containerId)}/stats?`,
      options: { stream: true },
      statusCodes: { 404: 'no such container', 500: 'server error' },
      abortSignal,
    });
  }
}
