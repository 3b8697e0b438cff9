import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import type { configuration } from '@velkor-desktop/core-api/bridge/configuration';
import {
  CONFIGURATION_DEFAULT_SCOPE,
  CONFIGURATION_LOCKED_KEY,
  CONFIGURATION_ONBOARDING_SCOPE,
  CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE,
  CONFIGURATION_SYSTEM_MANAGED_LOCKED_SCOPE,
  type ConfigurationChange,
  type ConfigurationChangeEvent,
  type ConfigurationScope,
  type ConfigurationScopeName,
  type ConfigurationUpdate,
  type IConfigurationNode,
  type IConfigurationPropertyRecordedSchema,
  type IConfigurationPropertySchema,
  type IConfigurationRegistry,
} from '@velkor-desktop/core-api/configuration';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { NotificationCardOptions } from '@velkor-desktop/core-api/notification';
import { inject, injectable, optional } from 'inversify';
import { Directories } from '../directories/Directories.ts';
import { Host } from '../host/Host.ts';
import type { Outcome } from '../notifications/notifyOfFailures.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { ConfigurationImpl } from './ConfigurationImpl.ts';
import { ConfigurationValues, isSameScope, isUserScope } from './ConfigurationValues.ts';
import { DefaultConfiguration } from './DefaultConfiguration.ts';
import { isOfType } from './isOfType.ts';
import { LockedConfiguration } from './LockedConfiguration.ts';
import { LockedKeysView } from './LockedKeysView.ts';
import { ManagedConfiguration, type ManagedSettings } from './ManagedConfiguration.ts';
import { parseJsonObject } from './parseJsonObject.ts';
import { readSettingsFile, setAside } from './readSettingsFile.ts';
import { resolveDeclarativeDefault } from './resolveDeclarativeDefault.ts';
import { SettingsFileWriter } from './SettingsFileWriter.ts';

/** In which users are asked for settings of their own. */
const USER_SCOPES: readonly ConfigurationScopeName[] = [
  CONFIGURATION_DEFAULT_SCOPE,
  CONFIGURATION_ONBOARDING_SCOPE,
];

const noManagedSettings: ManagedSettings = { defaults: {}, user: {}, locked: [] };

/** Keeps the settings: those that services and extensions declare, and their values, of which the user's are saved. */
@injectable()
export class ConfigurationRegistry implements IConfigurationRegistry, HandlersOf<typeof configuration> {
  // Without a prototype, so that no key finds a value that nobody declared.
  readonly #properties: Record<string, IConfigurationPropertyRecordedSchema> = Object.create(null);
  /** What declares them, the latest last. */
  #nodes: readonly IConfigurationNode[] = [];
  readonly #values = new ConfigurationValues((key, value) => this.#isUsable(key, value));
  readonly #lockedKeys = new LockedKeysView(this.#values);
  #writer: SettingsFileWriter | undefined;
  /** What the file holds, as far as it was read or written here. */
  #saved: Record<string, unknown> = {};
  /** What the file held at the start, if that was damaged. It is kept elsewhere. */
  #damaged: Buffer | undefined;
  #isEnding = false;

  readonly #onDidUpdateConfiguration = new EventEmitter<ConfigurationUpdate>();
  readonly onDidUpdateConfiguration = this.#onDidUpdateConfiguration.event;
  readonly #onDidChangeConfiguration = new EventEmitter<ConfigurationChange>();
  readonly onDidChangeConfiguration = this.#onDidChangeConfiguration.event;
  readonly #onDidChangeConfigurationAPI = new EventEmitter<ConfigurationChangeEvent>();
  readonly onDidChangeConfigurationAPI = this.#onDidChangeConfigurationAPI.event;
  readonly #onDidSave = new EventEmitter<Outcome>();
  readonly onDidSave = this.#onDidSave.event;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(Directories) private readonly directories: Directories,
    @inject(DefaultConfiguration) private readonly defaultConfiguration: DefaultConfiguration,
    @inject(LockedConfiguration) private readonly lockedConfiguration: LockedConfiguration,
    @inject(ManagedConfiguration)
    @optional()
    private readonly managedConfiguration: ManagedConfiguration | undefined,
    @inject(Host) private readonly host: Host,
    @inject(ProductConfiguration) private readonly product: ProductConfiguration,
  ) {}

  /** Reads the settings, before any service declares its own. Answers what the user should be told of it. */
  async init(): Promise<NotificationCardOptions[]> {
    const path = this.getSettingsFile();
    const [file, presets, locks, managed = noManagedSettings] = await Promise.all([
      readSettingsFile(path, this.host),
      this.defaultConfiguration.getContent(),
      this.lockedConfiguration.getContent(),
      this.managedConfiguration?.getSettings(),
    ]);
    const lockedByFile = locks[CONFIGURATION_LOCKED_KEY];
    const locked = new Set([...(Array.isArray(lockedByFile) ? lockedByFile : []), ...managed.locked]);
    this.#fill(CONFIGURATION_SYSTEM_MANAGED_LOCKED_SCOPE, { [CONFIGURATION_LOCKED_KEY]: [...locked] });
    this.#fill(CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE, { ...presets, ...managed.defaults });
    this.#fill(CONFIGURATION_DEFAULT_SCOPE, { ...file.settings, ...managed.user });

    this.#saved = file.settings;
    this.#damaged = file.damaged;
    let written = this.#saved;
    this.#writer = new SettingsFileWriter(path, async () => {
      await this.#takeOverEdits(path);
      written = this.#settingsToSave();
      return JSON.stringify(written, undefined, 2);
    });
    this.#writer.onDidWrite(outcome => {
      if (!outcome.failure) this.#saved = written;
      this.#onDidSave.fire(outcome);
    });
    this.#applyManagedDefaults();
    return file.notifications;
  }

  getSettingsFile(): string {
    return join(this.directories.getConfigurationDirectory(), 'settings.json');
  }

  #fill(scope: ConfigurationScope, settings: Record<string, unknown>): void {
    const values = this.#values.of(scope);
    values.clear();
    for (const [key, value] of Object.entries(settings)) values.set(key, value);
  }

  /** What the administrator presets becomes the user's own at first sight, so a later preset changes it no more. */
  #applyManagedDefaults(): void {
    const userValues = this.#values.of(CONFIGURATION_DEFAULT_SCOPE);
    const lockedKeys = this.#lockedKeys.getAllKeys();
    const defaults = [...this.#values.of(CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE)];
    // A locked value holds only for as long as it is locked.
    const missing = defaults.filter(([key]) => !userValues.has(key) && !lockedKeys.has(key));
    if (missing.length === 0) return;
    for (const [key, value] of missing) userValues.set(key, value);
    console.log(`[Managed-by]: Applied default settings for: ${missing.map(([key]) => key).join(', ')}`);
    this.saveDefault();
  }

  /** Writes the user's values to the settings file. */
  saveDefault(): void {
    this.#writer?.schedule();
  }

  /** What the file says by now; nothing when it can't be read. Fails while it is damaged: whoever edits it may mend it. */
  async #readEdits(path: string): Promise<Record<string, unknown> | undefined> {
    const content = await readFile(path).catch((error: unknown) => {
      console.error(`Unable to read ${path} before it is replaced`, error);
    });
    if (!content || this.#damaged?.equals(content)) return undefined;
    try {
      return parseJsonObject(content.toString('utf-8'));
    } catch (cause: unknown) {
      if (!this.#isEnding) throw new Error(`The file isn't valid JSON. ${messageOf(cause)}`, { cause });
      console.error(`${path} was damaged, and is kept as ${await setAside(path, content, this.host)}`, cause);
      return undefined;
    }
  }

  /** Whoever has edited the file since the start must not lose that to the next save. */
  async #takeOverEdits(path: string): Promise<void> {
    const edited = await this.#readEdits(path);
    if (!edited) return;
    const current = Object.fromEntries(this.#values.of(CONFIGURATION_DEFAULT_SCOPE));
    const isSame = (key: string, one: Record<string, unknown>, other: Record<string, unknown>): boolean => {
      const standard = this.#values.registeredDefaults.get(key);
      return isDeepStrictEqual(one[key] ?? standard, other[key] ?? standard);
    };
    for (const key of Object.keys({ ...this.#saved, ...edited })) {
      const isEdited = !isSame(key, edited, this.#saved);
      // What was changed here meanwhile is newer.
      if (isEdited && isSame(key, current, this.#saved)) {
        await this.updateConfigurationValue(key, edited[key]);
      }
    }
  }

  #settingsToSave(): Record<string, unknown> {
    const userValues = [...this.#values.of(CONFIGURATION_DEFAULT_SCOPE)];
    return Object.fromEntries(userValues.filter(([key]) => !this.#isDefault(key)));
  }

  /** Whether the user's value of the setting says no more than its default does, and so needn't be kept. */
  #isDefault(key: string): boolean {
    // Left out of the file, the administrator's default would take the value's place at the next start.
    if (this.#values.of(CONFIGURATION_SYSTEM_MANAGED_DEFAULTS_SCOPE).has(key)) return false;
    if (this.#properties[key]?.type === 'markdown') return false;
    const { registeredDefaults } = this.#values;
    return (
      registeredDefaults.has(key) &&
      isDeepStrictEqual(this.#values.of(CONFIGURATION_DEFAULT_SCOPE).get(key), registeredDefaults.get(key))
    );
  }

  /** Waits until what was changed is on the disk. */
  async asyncDispose(): Promise<void> {
    this.#isEnding = true;
    await this.#writer?.asyncDispose();
  }

  registerConfigurations(configurations: IConfigurationNode[]): Disposable {
    this.updateConfigurations({ add: configurations, remove: [] });
    return Disposable.create(() => this.deregisterConfigurations(configurations));
  }

  deregisterConfigurations(configurations: IConfigurationNode[]): void {
    this.updateConfigurations({ add: [], remove: configurations });
  }

  deregisterExtension(extensionId: string): void {
    const nodes = this.#nodes.filter(({ extension }) => extension?.id === extensionId);
    if (nodes.length > 0) this.deregisterConfigurations(nodes);
  }

  updateConfigurations({ add, remove }: { add: IConfigurationNode[]; remove: IConfigurationNode[] }): void {
    const removed = remove.flatMap(({ properties = {} }) => Object.keys(properties));
    for (const key of removed) delete this.#properties[key];
    const others = this.#nodes.filter(node => !remove.includes(node));
    this.#nodes = [...others, ...add];

    // What others have declared as well, such as the extension that a removed one was made from, stays theirs.
    this.#register(others, key => removed.includes(key));
    const added = this.#register(add);
    this.#onDidUpdateConfiguration.fire({ properties: [...removed, ...added] });
  }

  /** Answers the keys. */
  #register(nodes: readonly IConfigurationNode[], isWanted = (_key: string) => true): string[] {
    const lockedKeys = this.#lockedKeys.getAllKeys();
    return nodes.flatMap(node =>
      Object.entries(node.properties ?? {})
        .filter(([key]) => isWanted(key))
        .map(([key, property]) => {
          this.#registerProperty(node, key, property, lockedKeys.has(key));
          return key;
        }),
    );
  }

  #registerProperty(
    { id: parentId, title, extension }: IConfigurationNode,
    key: string,
    property: IConfigurationPropertySchema,
    locked: boolean,
  ): void {
    const declared = { ...structuredClone(property), ...this.product.configuration.override[key] };
    const { scope = CONFIGURATION_DEFAULT_SCOPE } = declared;
    const defaultValue = resolveDeclarativeDefault(declared.default, this.host);
    const isUserSetting = [scope].flat().some(name => USER_SCOPES.includes(name));
    this.#setDefault(key, isUserSetting ? defaultValue : undefined);
    this.#properties[key] = {
      ...declared,
      default: defaultValue,
      scope,
      id: key,
      title,
      parentId,
      locked,
      ...(extension && { extension: { id: extension.id } }),
    };
    const userValue = this.#values.of(CONFIGURATION_DEFAULT_SCOPE).get(key);
    if (userValue === undefined || this.#isUsable(key, userValue)) return;
    const types = [declared.type].flat().join(' or ');
    console.warn(`The setting ${key} must be of type ${types}. Until it is, its default counts.`);
  }

  /** Whoever edits the file can err. Extensions may store what they didn't declare: it is theirs to read. */
  #isUsable(key: string, value: unknown): boolean {
    const property = this.#properties[key];
    if (!property || property.extension) return true;
    // Features that are tried out are switched by booleans, although what they are set to is an object.
    const isSwitch = property.experimental !== undefined || typeof property.default === 'boolean';
    return isOfType(property.type, value) || (isSwitch && typeof value === 'boolean');
  }

  #setDefault(key: string, value: unknown): void {
    // A setting that stood at its old default follows the new one, as it would after a restart.
    if (this.#isDefault(key)) this.#values.of(CONFIGURATION_DEFAULT_SCOPE).delete(key);
    if (value === undefined) {
      this.#values.registeredDefaults.delete(key);
    } else {
      this.#values.registeredDefaults.set(key, value);
    }
  }

  getConfigurationProperties(): Record<string, IConfigurationPropertyRecordedSchema> {
    return this.#properties;
  }

  getConfiguration(section?: string, scope?: ConfigurationScope): ConfigurationImpl {
    const onUpdated = (key: string, updatedScope: ConfigurationScope): void => {
      if (isUserScope(updatedScope)) this.saveDefault();
      this.#onDidUpdateConfiguration.fire({ properties: [key] });
    };
    return new ConfigurationImpl(this.apiSender, onUpdated, this.#values, section, scope);
  }

  /** The value of a dotted key. */
  getConfigurationValue(key: string, scope?: ConfigurationScope): unknown {
    return this.getConfiguration(undefined, scope).get(key);
  }

  async updateConfigurationValue(
    key: string,
    value?: unknown,
    scope?: ConfigurationScope | ConfigurationScope[],
  ): Promise<void> {
    const scopes = [scope ?? CONFIGURATION_DEFAULT_SCOPE].flat();
    for (const updatedScope of scopes) {
      await this.getConfiguration(undefined, updatedScope).update(key, value);
      const isDefaultScope = updatedScope === CONFIGURATION_DEFAULT_SCOPE;
      // Whoever follows a locked setting stays with what the administrator has preset.
      const preset = isDefaultScope ? this.#lockedKeys.get(key) : undefined;
      const change = { key, value: preset ?? value, scope: updatedScope };
      this.#onDidChangeConfiguration.fire(change);
      if (isDefaultScope) this.apiSender.send('onDidChangeConfiguration', change);
    }
    const namedScopes = scope === undefined ? [] : scopes;
    this.#onDidChangeConfigurationAPI.fire({
      affectsConfiguration: (section, askedScope) =>
        key.startsWith(section) &&
        (askedScope === undefined || namedScopes.some(named => isSameScope(named, askedScope))),
    });
  }

  addConfigurationEnum(key: string, values: string[], valueWhenRemoved?: unknown): Disposable {
    const property = this.#properties[key];
    if (property?.enum) {
      property.enum.push(...values);
      this.apiSender.send('configuration-changed', { key, value: property.enum });
    }
    return Disposable.create(() => this.removeConfigurationEnum(key, values, valueWhenRemoved));
  }

  removeConfigurationEnum(key: string, values: string[], valueWhenRemoved?: unknown): void {
    const property = this.#properties[key];
    if (!property) return;
    property.enum = property.enum?.filter(value => !values.includes(value));
    const current = this.#values.read(CONFIGURATION_DEFAULT_SCOPE, key);
    if (valueWhenRemoved !== undefined && values.some(value => value === current)) {
      this.updateConfigurationValue(key, valueWhenRemoved).catch((error: unknown) => {
        console.error(`unable to update default value for the property ${key}`, error);
      });
    }
    this.apiSender.send('configuration-changed', { key, value: property.enum });
  }
}
