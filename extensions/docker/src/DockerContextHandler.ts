import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { env } from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { DockerContextInfo, DockerContextParsingInfo } from '@velkor-desktop/docker-extension-api';
import { changeFile } from '@velkor-desktop/system/changeFile';
import { replaceFile } from '@velkor-desktop/system/replaceFile';
import type { DockerConfig } from './DockerConfig.ts';
import { NPIPE_SCHEME, UNIX_SCHEME, UNIX_SOCKET_PATH, WINDOWS_NPIPE } from './docker-api.ts';

/** The context that the Docker CLI has without storing it, and uses when no other is chosen. */
const DEFAULT_CONTEXT = 'default';

/**
 * Reads and changes the contexts of the Docker CLI, in the CLI's own files. It reads them anew each time, since the CLI
 * changes them too.
 */
export class DockerContextHandler {
  readonly #config: DockerConfig;
  #switches: Promise<unknown> = Promise.resolve();
  readonly #didChangeContexts = new EventEmitter();
  /** Tells when a reading differs from the one before. */
  readonly onDidChangeContexts = this.#didChangeContexts.event;
  #lastReading = '';

  constructor(config: DockerConfig) {
    this.#config = config;
  }

  /** The socket or pipe behind an endpoint on this machine. */
  parseEndpoint(host: string | undefined): string | undefined {
    const scheme = [UNIX_SCHEME, NPIPE_SCHEME].find(scheme => host?.startsWith(scheme));
    return scheme && host?.slice(scheme.length);
  }

  async listContexts(): Promise<DockerContextInfo[]> {
    const currentContext = await this.getCurrentContext();
    const contexts = await this.getContexts();
    const listed = contexts.map(context => ({
      ...context,
      isCurrentContext: context.name === currentContext,
    }));
    const reading = JSON.stringify(listed);
    const hasChanged = reading !== this.#lastReading;
    this.#lastReading = reading;
    if (hasChanged) this.#didChangeContexts.fire();
    return listed;
  }

  /** Makes a context the one that the Docker CLI uses. Switches happen one after the other. */
  switchContext(contextName: string): Promise<void> {
    const switched = this.#switches.then(() => this.#writeCurrentContext(contextName));
    // The caller hears of a failure; the next switch begins all the same.
    this.#switches = switched.catch(() => {});
    return switched;
  }

  async createContext({ name, metadata, endpoints }: DockerContextParsingInfo): Promise<void> {
    if (name === DEFAULT_CONTEXT) throw new Error('Cannot create a context with the name default');
    const folder = join(this.#getStorePath(), digest(name));
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const meta = {
      Name: name,
      Metadata: { Description: metadata.description },
      Endpoints: { docker: { Host: endpoints.docker.host } },
    };
    await replaceFile(join(folder, 'meta.json'), JSON.stringify(meta));
  }

  async removeContext(name: string): Promise<void> {
    if (name === DEFAULT_CONTEXT) return;
    await rm(join(this.#getStorePath(), digest(name)), { recursive: true, force: true });
  }

  protected getDockerConfigPath(): string {
    return join(this.#config.getPath(), 'config.json');
  }

  /** A file that can't be read, such as one that belongs to root, counts as empty; so it does for the Docker CLI. */
  protected async getCurrentContext(): Promise<string> {
    const path = this.getDockerConfigPath();
    if (!existsSync(path)) return DEFAULT_CONTEXT;
    try {
      const currentContext = member(JSON.parse(await readFile(path, 'utf-8')), 'currentContext');
      return typeof currentContext === 'string' && currentContext ? currentContext : DEFAULT_CONTEXT;
    } catch (error: unknown) {
      console.error('Error parsing docker config file', error);
      return DEFAULT_CONTEXT;
    }
  }

  protected async getContexts(): Promise<DockerContextParsingInfo[]> {
    const host = env.isWindows ? `${NPIPE_SCHEME}${WINDOWS_NPIPE}` : `${UNIX_SCHEME}${UNIX_SOCKET_PATH}`;
    const defaultContext: DockerContextParsingInfo = {
      name: DEFAULT_CONTEXT,
      metadata: { description: 'Default context' },
      endpoints: { docker: { host } },
    };
    const store = this.#getStorePath();
    if (!existsSync(store)) return [defaultContext];
    const entries = await readdir(store, { withFileTypes: true });
    const folders = entries.filter(entry => entry.isDirectory()).map(entry => entry.name);
    // Another program may have stored a context under the name that is taken.
    const ownFolders = folders.filter(folder => folder !== digest(DEFAULT_CONTEXT));
    const stored = await Promise.all(ownFolders.map(folder => this.#readContext(store, folder)));
    return [defaultContext, ...stored.filter(context => context !== undefined)];
  }

  /** One context that can't be read, perhaps removed just now, doesn't hide the others. */
  async #readContext(store: string, folder: string): Promise<DockerContextParsingInfo | undefined> {
    const path = join(store, folder, 'meta.json');
    if (!existsSync(path)) return undefined;
    try {
      const context = parseContext(await readFile(path, 'utf-8'));
      const expected = digest(context.name);
      if (folder === expected) return context;
      console.error(
        `Context name ${context.name} does not match the directory name ${folder}. Found ${expected}`,
      );
    } catch (error: unknown) {
      console.error(
        'Error parsing docker context meta file',
        new Error(`Cannot read ${path}`, { cause: error }),
      );
    }
    return undefined;
  }

  async #writeCurrentContext(contextName: string): Promise<void> {
    const path = this.getDockerConfigPath();
    if (!existsSync(path)) {
      await mkdir(this.#config.getPath(), { recursive: true, mode: 0o700 });
      // For the owner only, since the Docker CLI adds the logins of registries.
      await writeFile(path, '{}', { mode: 0o600, flag: 'wx' });
    }
    const contexts = await this.getContexts();
    if (!contexts.some(({ name }) => name === contextName)) {
      throw new Error(`Context ${contextName} not found`);
    }
    await changeFile(path, (text = '{}') => {
      const config = parseConfig(text);
      if (contextName === DEFAULT_CONTEXT) delete config.currentContext;
      else config.currentContext = contextName;
      return JSON.stringify(config, undefined, '\t');
    });
  }

  #getStorePath(): string {
    return join(this.#config.getPath(), 'contexts', 'meta');
  }
}

/** The name of the folder in which the Docker CLI stores a context. */
function digest(contextName: string): string {
  return createHash('sha256').update(contextName).digest('hex');
}

function parseContext(text: string): DockerContextParsingInfo {
  const meta: unknown = JSON.parse(text);
  const name = member(meta, 'Name');
  if (typeof name !== 'string') throw new Error('The context has no name');
  const description = member(member(meta, 'Metadata'), 'Description');
  const host = member(member(member(meta, 'Endpoints'), 'docker'), 'Host');
  return {
    name,
    metadata: { description: typeof description === 'string' ? description : '' },
    endpoints: { docker: { host: typeof host === 'string' ? host : undefined } },
  };
}

function parseConfig(text: string): Record<string, unknown> {
  try {
    const config: unknown = JSON.parse(text);
    if (isRecord(config)) return config;
    throw new Error('It holds no JSON object');
  } catch (error: unknown) {
    throw new Error(`Error parsing docker config file: ${error}`, { cause: error });
  }
}

function member(value: unknown, key: string): unknown {
  return isRecord(value) ? value[key] : undefined;
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
