import { DEFAULT_TIMEOUT, ExtensionLoaderSettings } from '@velkor-desktop/core-api';
import {
  type Configuration,
  type IConfigurationPropertySchema,
  IConfigurationRegistry,
} from '@velkor-desktop/core-api/configuration';
import { inject, injectable } from 'inversify';
import { extensionsNode } from './extensionsNode.ts';
import { readTextList } from './readTextList.ts';

const { SectionName, MaxActivationTime, Disabled, DevelopmentMode, AutoUpdateDisabled } =
  ExtensionLoaderSettings;

const properties: Record<string, IConfigurationPropertySchema> = {
  [MaxActivationTime]: {
    description: 'Maximum activation time for an extension, in seconds.',
    type: 'number',
    default: DEFAULT_TIMEOUT,
    minimum: 1,
    maximum: 100,
  },
  [Disabled]: { description: 'Disabled extensions', type: 'array', hidden: true },
  [DevelopmentMode]: {
    description: 'Development Mode. If enabled, allow to develop extensions locally.',
    type: 'boolean',
    default: false,
    hidden: false,
  },
  'customExtensions.enabled': {
    description: 'When disabled, the `Install custom...` button on the Extensions page will not appear.',
    type: 'boolean',
    default: true,
    hidden: true,
  },
  [AutoUpdateDisabled]: {
    description: 'Extensions not updated automatically',
    type: 'array',
    default: [],
    hidden: true,
  },
};

/** What the user has settled about extensions: which of them run, which are updated, how long they may take to start. */
@injectable()
export class ExtensionSettings {
  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
  ) {}

  register(): void {
    this.configurationRegistry.registerConfigurations(
      Object.entries(properties).map(([name, property]) =>
        extensionsNode({ [`${SectionName}.${name}`]: property }),
      ),
    );
  }

  get maxActivationSeconds(): number {
    return Number(this.#settings.get<unknown>(MaxActivationTime)) || DEFAULT_TIMEOUT;
  }

  getDisabledExtensionIds(): string[] {
    return this.#read(Disabled);
  }

  setDisabled(extensionId: string, isDisabled: boolean): void {
    if (this.getDisabledExtensionIds().includes(extensionId) === isDisabled) return;
    this.#toggle(Disabled, extensionId, isDisabled).catch((error: unknown) => {
      console.error('error while saving list of disabled extensions', error);
    });
  }

  getAutoUpdateDisabledExtensionIds(): string[] {
    return this.#read(AutoUpdateDisabled);
  }

  async setAutoUpdate(extensionId: string, isEnabled: boolean): Promise<void> {
    await this.#toggle(AutoUpdateDisabled, extensionId, !isEnabled);
  }

  get #settings(): Configuration {
    return this.configurationRegistry.getConfiguration(SectionName);
  }

  #read(list: string): string[] {
    return readTextList(this.#settings, list);
  }

  async #toggle(list: string, extensionId: string, isListed: boolean): Promise<void> {
    const others = this.#read(list).filter(id => id !== extensionId);
    await this.#settings.update(list, isListed ? [...others, extensionId] : others);
  }
}
