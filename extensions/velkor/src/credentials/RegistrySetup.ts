import { homedir, userInfo } from 'node:os';
import { join } from 'node:path';
import {
  type DisposableLike,
  type ExtensionContext,
  env,
  fs,
  type Registry,
  registry,
  window,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { quoteAsCode } from '@velkor-desktop/core-api/quoteAsCode';
import { removeAbandonedFiles } from '@velkor-desktop/system/abandonedFiles';
import { changeFile } from '@velkor-desktop/system/changeFile';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import { Mutex } from 'async-mutex';
import type { RegistryConfiguration } from '../configuration/RegistryConfiguration.ts';
import { RegistryEntries } from '../configuration/RegistryEntries.ts';
import {
  type ContainersAuthConfigFile,
  decodeLogin,
  encodeLogin,
  formatAuthFile,
  parseAuthFile,
} from './authFile.ts';

/** A full disk may have room again. */
const RETRY_PAUSE = 10_000;

type ChangeAuths = (auths: NonNullable<ContainersAuthConfigFile['auths']>) => void;

/**
 * Keeps the application's registries and the engine's credentials file the same, whichever of them changes. The engine's
 * configuration also gets an entry for each registry.
 */
export class RegistrySetup {
  readonly #entries: RegistryEntries;
  /** Held from the reading of the file until both sides know of a change. */
  readonly #mutex = new Mutex();
  /** Whether the application hears from here of a change, which needs no answer. */
  #isTelling = false;
  /** What is both in the file and in the application, by server. */
  readonly #localRegistries = new Map<string, Registry>();
  /** Changes of the application's that are still missing in the file, in their order. */
  readonly #changes: { serverUrl: string; make(): Promise<void> }[] = [];
  /** Are there while the file can't be changed. */
  #retry: NodeJS.Timeout | undefined;
  #notification: DisposableLike | undefined;

  constructor(registryConfiguration: RegistryConfiguration) {
    this.#entries = new RegistryEntries(registryConfiguration);
  }

  async setup({ subscriptions }: Pick<ExtensionContext, 'subscriptions'>): Promise<void> {
    void removeAbandonedFiles(this.getAuthFileLocation());
    registry.registerRegistryProvider({ name: 'velkor', create: options => ({ source: '', ...options }) });
    const handle =
      (handler: (changed: Registry) => Promise<void>) =>
      (changed: Readonly<Registry>): void => {
        if (this.#isTelling) return;
        this.#changes.push({ serverUrl: changed.serverUrl, make: () => handler(changed) });
        void this.#catchUp();
      };
    registry.onDidRegisterRegistry(
      handle(added => this.#add(added)),
      undefined,
      subscriptions,
    );
    registry.onDidUpdateRegistry(
      handle(changed => this.#update(changed)),
      undefined,
      subscriptions,
    );
    registry.onDidUnregisterRegistry(
      handle(removed => this.#remove(removed)),
      undefined,
      subscriptions,
    );

    const follow = (): void => {
      this.updateRegistries().catch((error: unknown) => console.error('Error updating registries', error));
    };
    const watcher = fs.createFileSystemWatcher(this.getAuthFileLocation());
    watcher.onDidCreate(follow);
    watcher.onDidChange(follow);
    watcher.onDidDelete(follow);
    await this.updateRegistries();
  }

  /** Tries once more what could not be written. */
  async stop(): Promise<void> {
    await this.#catchUp();
    clearTimeout(this.#retry);
  }

  protected getAuthFileLocation(): string {
    if (!env.isLinux) return join(homedir(), '.config', 'containers', 'auth.json');
    const runtime = process.env.XDG_RUNTIME_DIR || `/run/user/${userInfo().uid}`;
    return join(runtime, 'containers', 'auth.json');
  }

  /** Brings the application what has changed in the file. */
  protected updateRegistries(): Promise<void> {
    return this.#mutex.runExclusive(async () => {
      const file = readAuths(await readFileIfThere(this.getAuthFileLocation()));
      if (!file) return;
      const { auths = {} } = file;
      const isInsecure = await this.#entries.readInsecure();
      for (const [serverUrl, { auth, velkorDesktopAlias: alias }] of Object.entries(auths)) {
        // An entry may only say that another program has the credentials.
        if (typeof auth !== 'string') continue;
        const login = decodeLogin(auth);
        const known = this.#localRegistries.get(serverUrl);
        if (known && known.alias === alias && encodeLogin(known) === encodeLogin(login)) continue;
        if (!login.secret) console.warn(`Invalid auth value for ${serverUrl}`);
        const found: Registry = {
          source: 'velkor',
          serverUrl,
          insecure: isInsecure(serverUrl),
          ...known,
          ...login,
          alias,
        };
        this.#localRegistries.set(serverUrl, found);
        this.#tell(() => {
          // The application keeps the first login that it gets for a registry.
          if (known) registry.unregisterRegistry(known);
          registry.registerRegistry(found);
        });
        if (!known) await this.#entries.add(found);
      }
      for (const [serverUrl, known] of [...this.#localRegistries]) {
        if (Object.hasOwn(auths, serverUrl)) continue;
        this.#localRegistries.delete(serverUrl);
        this.#tell(() => registry.unregisterRegistry(known));
      }
      await this.#makeChanges();
    });
  }

  #tell(change: () => void): void {
    this.#isTelling = true;
    try {
      change();
    } finally {
      this.#isTelling = false;
    }
  }

  #catchUp(): Promise<void> {
    return this.#mutex.runExclusive(() => this.#makeChanges());
  }

  /** Brings the file what has changed in the application. */
  async #makeChanges(): Promise<void> {
    clearTimeout(this.#retry);
    for (let [change] = this.#changes; change; [change] = this.#changes) {
      try {
        await change.make();
        this.#changes.shift();
      } catch (error: unknown) {
        console.error(`Error updating the credentials for ${change.serverUrl}`, error);
        this.#retry = setTimeout(() => this.#catchUp(), RETRY_PAUSE).unref();
        this.#notification ??= window.showNotification({
          title: 'Registry logins are not saved',
          body: `What you add or remove is as before at the next start, as ${quoteAsCode(this.getAuthFileLocation())} can't be written: ${quoteAsCode(messageOf(error))}`,
          type: 'warn',
          highlight: true,
          silent: true,
        });
        return;
      }
    }
    this.#notification?.dispose();
    this.#notification = undefined;
  }

  async #add(added: Registry): Promise<void> {
    if (this.#localRegistries.has(added.serverUrl)) return;
    await this.#changeLogin(added, auths => {
      const known = auths[added.serverUrl]?.auth;
      if (known === undefined || known !== encodeLogin(added)) auths[added.serverUrl] = toEntry(added);
    });
    await this.#entries.add(added);
  }

  async #update(changed: Registry): Promise<void> {
    await this.#changeLogin(changed, auths => {
      auths[changed.serverUrl] = toEntry(changed);
    });
    await this.#entries.update(changed);
  }

  async #remove({ serverUrl }: Registry): Promise<void> {
    if (this.#localRegistries.has(serverUrl)) {
      await this.#changeAuthFile(auths => {
        delete auths[serverUrl];
      });
      this.#localRegistries.delete(serverUrl);
    }
    await this.#entries.remove(serverUrl);
  }

  /** An entry without a login would keep the engine from what the registry gives to everybody. */
  async #changeLogin(changed: Registry, change: ChangeAuths): Promise<void> {
    if (!(changed.username || changed.secret)) return;
    await this.#changeAuthFile(change);
    this.#localRegistries.set(changed.serverUrl, changed);
  }

  /** Fails, and leaves the file alone, when what is in it can't be read. */
  #changeAuthFile(change: ChangeAuths): Promise<void> {
    const path = this.getAuthFileLocation();
    const changeText = (text: string | undefined): string | undefined => {
      const file = readAuths(text);
      if (!file) throw new Error(`${path} is damaged. Correct or remove it`);
      const before = formatAuthFile(file);
      file.auths ??= {};
      change(file.auths);
      const changed = formatAuthFile(file);
      return changed === before ? undefined : changed;
    };
    return changeFile(path, changeText, { mode: 0o600, folderMode: 0o700 });
  }
}

/** Answers nothing when the file can't be understood. */
function readAuths(text: string | undefined): ContainersAuthConfigFile | undefined {
  if (text === undefined) return {};
  try {
    return parseAuthFile(text);
  } catch (error: unknown) {
    console.error('Error parsing auth file', error);
    return undefined;
  }
}

function toEntry({ alias, ...login }: Registry): { auth: string; velkorDesktopAlias?: string } {
  return { auth: encodeLogin(login), velkorDesktopAlias: alias };
}
