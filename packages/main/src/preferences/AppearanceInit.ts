/*
 * Registers the settings for theme, zoom and navigation bar width, then keeps the shell's
 * `themeSource` in step with the chosen theme. A change event from the registry leads either to
 * the theme being applied again or to a message to the page about the search bar. Zoom and bar
 * width are only declared here; nothing in the class reacts to them.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { AppearanceSettings } from '@velkor-desktop/core-api/appearance';
import { type IConfigurationNode, IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Theme } from '@velkor-desktop/shell/Theme';
import { inject, injectable } from 'inversify';
import { ShellType } from '../host/ShellType.ts';

const {
  SectionName,
  Appearance,
  ZoomLevel,
  NavigationBarWidth,
  LightEnumValue,
  LightHCEnumValue,
  DarkEnumValue,
  DarkHCEnumValue,
  SystemEnumValue,
} = AppearanceSettings;

/** Declares the settings of the application's looks, and makes the pages' colour scheme follow the chosen theme. */
@injectable()
export class AppearanceInit {
  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(ShellType) private readonly shell: { theme: Pick<Theme, 'themeSource'> },
  ) {}

  init(): void {
    // Comes first, so that the theme setting is declared by the time it is read. The theme is then
    // applied once directly, because the listener covers later changes only.
    this.configurationRegistry.registerConfigurations([appearance]);
    this.#applyTheme();
    this.configurationRegistry.onDidChangeConfiguration(({ key, value }) => {
      if (key === `${SectionName}.${Appearance}`) this.#applyTheme();
      if (key === 'titleBar.searchBar') this.#announceSearchBar(value);
    });
  }

  /**
   * Reads the setting afresh instead of taking the event's value, so that start and change share
   * one path and a removed setting falls back to the system's value.
   */
  #applyTheme(): void {
    const theme = this.configurationRegistry.getConfiguration(SectionName).get(Appearance, SystemEnumValue);
    // High contrast has no scheme of its own and joins plain light or dark. The keys are `unknown`
    // so that any stored value can be looked up; one that isn't listed ends as `system`.
    const schemes = new Map<unknown, Theme['themeSource']>([
      [LightEnumValue, 'light'],
      [LightHCEnumValue, 'light'],
      [DarkEnumValue, 'dark'],
      [DarkHCEnumValue, 'dark'],
    ]);
    this.shell.theme.themeSource = schemes.get(theme) ?? 'system';
  }

  /**
   * The setting counts as on when it is an object, even an empty one, and as off when it is
   * removed. Other values, such as `false` or null, send nothing.
   */
  #announceSearchBar(value: unknown): void {
    if (value === undefined) this.apiSender.send('search-bar-enabled', false);
    if (typeof value === 'object' && value !== null) this.apiSender.send('search-bar-enabled', true);
  }
}

const appearance: IConfigurationNode = {
  id: 'preferences.appearance',
  title: 'Appearance',
  type: 'object',
  properties: {
    [`${SectionName}.${Appearance}`]: {
      description: 'Select light, dark, high-contrast light, high-contrast dark, or use your system setting.',
      type: 'string',
      enum: [SystemEnumValue, DarkEnumValue, LightEnumValue, DarkHCEnumValue, LightHCEnumValue],
      default: SystemEnumValue,
    },
    [`${SectionName}.${ZoomLevel}`]: {
      markdownDescription:
        'Select the zoom level. To **Zoom In**, set a positive value like `1` for a 20% zoom. To **Zoom Out**, use a negative value, like `-1`. Use decimals for more fine-grained zoom control.',
      type: 'number',
      default: 0,
      minimum: -3,
      maximum: 3,
      step: 0.1,
    },
    [`${SectionName}.${NavigationBarWidth}`]: {
      description: 'Width of the navigation bar in pixels. Drag the bar edge to resize.',
      type: 'number',
      default: 160,
      minimum: 50,
      maximum: 240,
    },
  },
};
