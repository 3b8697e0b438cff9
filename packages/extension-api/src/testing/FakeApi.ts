import type {
  AuthenticationProvider,
  Extension,
  ExtensionContext,
  KubernetesGeneratorProvider,
  MenuItem,
  NotificationOptions,
  Registry,
  RegistryProvider,
  RegistrySuggestedProvider,
} from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { Uri } from '@velkor-desktop/core-api/uri';
import type { ApiEvent, ApiEventData, ApiFunction, Behaviour, Namespaces } from './ApiMembers.ts';
import { createBehaviour } from './createBehaviour.ts';
import type { FakeCliTool } from './FakeCliTool.ts';
import { FakeConfiguration } from './FakeConfiguration.ts';
import type { FakeFileSystemWatcher } from './FakeFileSystemWatcher.ts';
import type { FakeProvider } from './FakeProvider.ts';
import { FakeSecretStorage } from './FakeSecretStorage.ts';
import type { FakeStatusBarItem } from './FakeStatusBarItem.ts';

export interface FakeApiOptions {
  /** Whose API it is: the publisher, a dot and the name. */
  extensionId?: string;
  /** The folder that the extension lies in. */
  extensionPath?: string;
  /** A folder for the extension's own files. */
  storagePath?: string;
  platform?: 'linux' | 'darwin' | 'win32';
  /** The user's settings by their dotted keys. */
  configuration?: Record<string, unknown>;
}

/**
 * Stands in for the application: keeps what an extension asks for and registers, and fires events. Its lists hold what is
 * registered at the moment.
 */
export class FakeApi {
  /** Every call of a function, the first one first. */
  readonly calls: { name: string; args: unknown[] }[] = [];
  /** For the extension's `activate`. */
  readonly context: ExtensionContext;

  readonly commands = new Map<string, (...args: never[]) => unknown>();
  readonly contextValues = new Map<string, unknown>();
  readonly providers: FakeProvider[] = [];
  readonly cliTools: FakeCliTool[] = [];
  readonly registries: Registry[] = [];
  readonly suggestedRegistries: RegistrySuggestedProvider[] = [];
  readonly registryProviders: RegistryProvider[] = [];
  readonly authenticationProviders = new Map<string, AuthenticationProvider>();
  readonly kubernetesGenerators: KubernetesGeneratorProvider[] = [];
  readonly trayItems: MenuItem[] = [];
  readonly notifications: NotificationOptions[] = [];
  readonly statusBarItems: FakeStatusBarItem[] = [];
  readonly watchers: FakeFileSystemWatcher[] = [];
  /** The extensions that are running; a test adds them. */
  readonly extensions: Extension[] = [];
  /** What was sent through telemetry loggers. */
  readonly telemetry: { event: string | Error; data?: Record<string, unknown> }[] = [];
  /** What was reported through `window.withProgress`. */
  readonly progress: { message?: string; increment?: number }[] = [];

  readonly extensionId: string;
  readonly #configuration: FakeConfiguration;
  readonly #behaviour: { [Name in keyof Namespaces]: Behaviour<Name> };
  readonly #emitters = new Map<string, EventEmitter<unknown>>();

  constructor(options: FakeApiOptions = {}) {
    const { extensionId = 'velkor-desktop.test', platform = 'linux', configuration = {} } = options;
    this.#configuration = new FakeConfiguration(configuration);
    this.extensionId = extensionId;
    this.context = {
      subscriptions: [],
      storagePath: options.storagePath ?? `/extensions-storage/${extensionId}`,
      extensionUri: Uri.file(options.extensionPath ?? `/extensions/${extensionId}`),
      secrets: new FakeSecretStorage(),
    };
    this.#behaviour = createBehaviour(this, platform, this.#configuration);
  }

  /** The arguments of every call of the function. */
  callsOf(name: ApiFunction): unknown[][] {
    return this.calls.filter(call => call.name === name).map(({ args }) => args);
  }

  fire<Name extends ApiEvent>(name: Name, data: ApiEventData<Name>): void {
    this.#emitter(name).fire(data);
  }

  /** Changes a setting as the user does in the preferences: the extension hears of it. */
  changeSetting(key: string, value: unknown): void {
    this.#configuration.set(key, value);
    this.fire('configuration.onDidChangeConfiguration', {
      affectsConfiguration: (section, scope) => key.startsWith(section) && scope === undefined,
    });
  }

  /** Stops the extension as the application does, after its `deactivate`. */
  stop(): void {
    for (const subscription of this.context.subscriptions.splice(0)) subscription.dispose();
  }

  /** The member of a namespace as the extension gets it. */
  get<Name extends keyof Namespaces>(namespace: Name, member: string): unknown {
    const name = `${namespace}.${member}`;
    if (/^on[A-Z]/.test(member)) return this.#emitter(name).event;
    const behaviour = this.#behaviour[namespace];
    const value: unknown = Reflect.get(behaviour, member);
    if (value !== undefined && typeof value !== 'function') return value;
    return (...args: unknown[]) => {
      this.calls.push({ name, args });
      if (value) return Reflect.apply(value, behaviour, args);
      const answer = `${name} = async () => …`;
      return Promise.reject(new Error(`${name} has no answer yet. Assign one in the test: ${answer}`));
    };
  }

  /** Replaces what a namespace does. */
  set<Name extends keyof Namespaces>(namespace: Name, member: string, value: unknown): boolean {
    return Reflect.set(this.#behaviour[namespace], member, value);
  }

  #emitter(name: string): EventEmitter<unknown> {
    const emitter = this.#emitters.get(name) ?? new EventEmitter<unknown>();
    this.#emitters.set(name, emitter);
    return emitter;
  }
}
