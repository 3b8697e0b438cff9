import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { AppearanceSettings } from '@velkor-desktop/core-api/appearance';
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import type { colors } from '@velkor-desktop/core-api/bridge/colors';
import type { ColorInfo, ThemeInfo } from '@velkor-desktop/core-api/color';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ThemeContribution } from '@velkor-desktop/core-api/theme-contribution';
import { parse } from 'culori';
import { inject, injectable, preDestroy } from 'inversify';
import { Host } from '../host/Host.ts';
import { isWindows } from '../host/platform.ts';
import { builtInColors } from './builtInColors.ts';
import { ColorBuilder, type ColorDefinition, type NamedColorDefinition } from './ColorBuilder.ts';

const APPEARANCE_KEY = `${AppearanceSettings.SectionName}.${AppearanceSettings.Appearance}`;

interface Theme {
  /** Gives the values that the theme itself doesn't have. */
  parent?: string;
  /** By colour id. */
  values: Map<string, string>;
}

/** Keeps every named colour of the user interface, with its values in the built-in themes and in those of extensions. */
@injectable()
export class ColorRegistry implements HandlersOf<typeof colors> {
  readonly #definitions = new Map<string, ColorDefinition>();
  readonly #themes = new Map<string, Theme>([
    ['light', { values: new Map() }],
    ['dark', { values: new Map() }],
    ['hc-light', { values: new Map(), parent: 'light' }],
    ['hc-dark', { values: new Map(), parent: 'dark' }],
  ]);
  /** Ids of the themes that each extension brought last, also after they were taken back. */
  readonly #themesOfExtensions = new Map<string, string[]>();
  #changes: Disposable | undefined;
  #done = false;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(Host) private readonly host: Host,
  ) {}

  init(): void {
    this.trackChanges();
    this.initColors();
    this.setDone();
  }

  @preDestroy()
  dispose(): void {
    this.#changes?.dispose();
  }

  protected trackChanges(): void {
    this.#changes = this.configurationRegistry.onDidChangeConfiguration(({ key }) => {
      if (key === APPEARANCE_KEY) this.notifyUpdate();
    });
  }

  protected initColors(): void {
    for (const definition of builtInColors(isWindows(this.host))) {
      this.registerColorDefinition(definition);
    }
  }

  /** From here on the page is told of changes. */
  protected setDone(): void {
    this.#done = true;
  }

  color(id: string): ColorBuilder {
    return new ColorBuilder(id);
  }

  registerColorDefinition({ id, ...definition }: NamedColorDefinition): void {
    this.registerColor(id, definition);
  }

  registerColor(id: string, definition: ColorDefinition): void {
    if (this.#definitions.has(id)) {
      const message = `Color ${id} already registered.`;
      console.warn(message);
      throw new Error(message);
    }
    this.#definitions.set(id, definition);
    const values = {
      light: definition.light,
      dark: definition.dark,
      'hc-light': definition.hcLight,
      'hc-dark': definition.hcDark,
    };
    for (const [theme, value] of Object.entries(values)) {
      if (value !== undefined) this.#themes.get(theme)?.values.set(id, value);
    }
    this.notifyUpdate();
  }

  listThemes(): string[] {
    return [...this.#themes.keys()];
  }

  listColors(themeName: string): ColorInfo[] {
    if (!this.#themes.has(themeName)) {
      console.error(`Asking for theme ${themeName} that does not exist. Using dark theme instead.`);
      return this.listColors('dark');
    }
    const lineage = this.#lineageOf(themeName);
    return [...this.#definitions.keys()].map(id => {
      const value = lineage.find(({ values }) => values.has(id))?.values.get(id);
      if (value === undefined) throw new Error(`Color ${id} is not defined in theme ${themeName}`);
      return { id, cssVar: `--kx-${id}`, value };
    });
  }

  isDarkTheme(themeName: string): boolean {
    if (!this.#themes.has(themeName)) {
      console.error(`Theme ${themeName} does not exist.`);
      return true;
    }
    return this.#lineageOf(themeName).at(-1) !== this.#themes.get('light');
  }

  isHighContrastTheme(themeName: string): boolean {
    const highContrast = [this.#themes.get('hc-light'), this.#themes.get('hc-dark')];
    return this.#lineageOf(themeName).some(theme => highContrast.includes(theme));
  }

  getThemeInfo(themeName: string): ThemeInfo {
    return { isDark: this.isDarkTheme(themeName), isHighContrast: this.isHighContrastTheme(themeName) };
  }

  /**
   * Disposing takes the themes back, and the user's choice of one of them holds for when they return. An extension that
   * won't return has its themes forgotten with `forgetExtensionThemes`.
   */
  registerExtensionThemes(extension: { id: string }, themes: ThemeContribution[] | undefined): Disposable {
    if (!Array.isArray(themes)) return Disposable.noop;
    this.#checkThemes(extension.id, themes);
    for (const theme of themes) this.#addTheme(extension.id, theme);
    const ids = themes.map(({ id }) => id);
    this.#themesOfExtensions.set(extension.id, ids);
    const choices = this.configurationRegistry.addConfigurationEnum(APPEARANCE_KEY, ids);
    // The page has shown another theme while the chosen one wasn't there.
    if (ids.includes(this.#chosenTheme)) this.notifyUpdate();
    return Disposable.create(() => {
      for (const id of ids) this.#removeTheme(id);
      choices.dispose();
    });
  }

  /** The extension was disabled or removed: a user who chose one of its themes goes back to the system's. */
  async forgetExtensionThemes(extensionId: string): Promise<void> {
    const ids = this.#themesOfExtensions.get(extensionId) ?? [];
    this.#themesOfExtensions.delete(extensionId);
    if (ids.includes(this.#chosenTheme)) {
      await this.configurationRegistry.updateConfigurationValue(
        APPEARANCE_KEY,
        AppearanceSettings.SystemEnumValue,
      );
    }
  }

  notifyUpdate(): void {
    if (this.#done) this.apiSender.send('color-updated');
  }

  get #chosenTheme(): string {
    return this.configurationRegistry
      .getConfiguration(AppearanceSettings.SectionName)
      .get(AppearanceSettings.Appearance, AppearanceSettings.SystemEnumValue);
  }

  /** The theme, its parent, the parent's parent and so on. */
  #lineageOf(themeName: string): Theme[] {
    const theme = this.#themes.get(themeName);
    if (!theme) return [];
    return [theme, ...(theme.parent === undefined ? [] : this.#lineageOf(theme.parent))];
  }

  /** All before anything changes, so that a faulty extension leaves no theme behind. */
  #checkThemes(extensionId: string, themes: ThemeContribution[]): void {
    if (themes.some(({ id }) => !id)) {
      throw new Error(`Missing id property in theme. Extension ${extensionId}`);
    }
    if (themes.some(({ parent }) => !parent)) {
      throw new Error(`Missing parent property in theme. Extension ${extensionId}`);
    }
    const known = new Set(this.#themes.keys());
    const ids = new Set(themes.map(({ id }) => id));
    if (ids.size < themes.length || themes.some(({ id }) => known.has(id))) {
      throw new Error(`Theme already exists. Extension trying to register the same theme : ${extensionId}`);
    }
    for (const { id, parent } of themes) {
      if (!known.has(parent)) {
        throw new Error(`Parent theme ${parent} does not exist. It is defined in extension ${extensionId}.`);
      }
      known.add(id);
    }
  }

  #addTheme(extensionId: string, { id: themeId, parent, colors }: ThemeContribution): void {
    const values = new Map(this.#themes.get(parent)?.values);
    const ids = new Map(Array.from(this.#definitions.keys(), id => [toCamelCase(id), id]));
    for (const [name, value] of Object.entries(colors)) {
      const id = ids.get(name);
      if (id === undefined) {
        console.warn(`Theme ${themeId} of extension ${extensionId}: there is no color ${name}`);
        continue;
      }
      // The values go into a style sheet as they are, where a slip in one would spoil those after it.
      if (parse(value)) {
        values.set(id, value);
      } else {
        console.warn(`Theme ${themeId} of extension ${extensionId}: ${id} is not a CSS color: ${value}`);
      }
    }
    this.#themes.set(themeId, { parent, values });
  }

  #removeTheme(themeId: string): void {
    const parent = this.#themes.get(themeId)?.parent;
    this.#themes.delete(themeId);
    for (const theme of this.#themes.values()) {
      if (theme.parent === themeId) {
        theme.parent = parent;
      }
    }
  }
}

/** As themes name a colour: `globalNavBg` for `global-nav-bg`. */
function toCamelCase(id: string): string {
  return id.replace(/-([a-z])/g, (_match, letter: string) => letter.toUpperCase());
}
