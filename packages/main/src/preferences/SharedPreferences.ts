/*
 * Builds a list of configuration nodes and registers them in a single call. Most of them are the
 * same everywhere: the host decides only the default for closing and whether there is a tray
 * colour setting, and the product lends its name to one description. Values are neither read nor
 * watched here, so a change to a default or a limit takes effect through the registry and whoever
 * reads the setting. Several keys are put together from constants of the core API, which lets
 * readers name a setting without repeating its text.
 */
import { LibvelkorApiSettings, PreferredRegistriesSettings } from '@velkor-desktop/core-api';
import { type IConfigurationNode, IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { EditorSettings } from '@velkor-desktop/core-api/editor';
import { TerminalSettings } from '@velkor-desktop/core-api/terminal';
import { WelcomeSettings } from '@velkor-desktop/core-api/welcome';
import { inject, injectable } from 'inversify';
import { Host } from '../host/Host.ts';
import { isMac, isUnixLike } from '../host/platform.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { statusBarProvidersImage } from './statusBarProvidersImage.ts';

/** Declares the application's own settings that belong to no service: the page and the windows read them. */
@injectable()
export class SharedPreferences {
  /**
   * Host and product are injected rather than read from the running process, so that the settings
   * of any platform can be described on any other, as the tests do with one host for each row.
   */
  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(Host) private readonly host: Host,
    @inject(ProductConfiguration) private readonly product: ProductConfiguration,
  ) {}

  /**
   * Has to run before anything relies on the defaults declared here. Platform and product name are
   * looked at during this call only; the registered nodes don't follow later changes of either.
   */
  init(): void {
    this.configurationRegistry.registerConfigurations(describePreferences(this.host, this.product));
  }
}

/**
 * Each setting is stored and read under its key in `properties`, not under the `id` of its node,
 * and the two may differ: the node `preferences.navBar` holds `navbar.disabledItems` and
 * `navbar.itemOrder`. Renaming a key therefore cuts the setting off from values saved under the
 * old one, while the welcome version is the only setting with no default, so its readers must
 * expect undefined. Terminal sizes work together: a font size of 10 with a line height of 1.5
 * gives lines of 15 pixels.
 */
function describePreferences(host: Host, product: ProductConfiguration): IConfigurationNode[] {
  // Closing quits by default where `isUnixLike` holds, as on Linux and FreeBSD, and not on Windows
  // or macOS. The tray colour is spread in from an array of one or none, because on a Mac a plain
  // conditional entry would leave an undefined or false element in the list, which is no node.
  // Where it exists, it directly follows the setting that shows the icon.
  return [
    {
      id: 'preferences.ExitOnClose',
      title: 'Exit On Close',
      type: 'object',
      properties: {
        'preferences.ExitOnClose': {
          description: 'Quit the app when the close button is clicked instead of minimizing to the tray.',
          type: 'boolean',
          default: isUnixLike(host),
        },
      },
    },
    {
      id: 'preferences.ShowTrayIcon',
      title: 'Show Tray Icon',
      type: 'object',
      properties: {
        'preferences.ShowTrayIcon': {
          description: `Show ${product.name} icon in the system tray. When disabled, closing the window will always quit the application. (Requires restart)`,
          type: 'boolean',
          default: true,
        },
      },
    },
    ...(isMac(host) ? [] : [trayIconColor]),
    {
      id: 'preferences.experimental.statusbarProviders',
      title: 'Experimental (Status Bar Providers)',
      type: 'object',
      properties: {
        'statusbarProviders.showProviders': {
          description: 'Show providers in the status bar',
          type: 'object',
          default: {},
          experimental: {
            githubDiscussionLink: 'https://code.velkor.example/discussions',
            image: statusBarProvidersImage,
          },
        },
      },
    },
    {
      id: 'preferences.userConfirmation',
      title: 'User Confirmation',
      type: 'object',
      properties: {
        'userConfirmation.bulk': {
          description: 'Require user confirmation for bulk actions',
          type: 'boolean',
          default: true,
        },
      },
    },
    {
      id: 'releaseNotesBanner',
      title: 'Show release notes banner',
      type: 'object',
      properties: {
        'releaseNotesBanner.show': {
          description: 'The version whose release notes were dismissed, or "show"',
          type: 'string',
          default: 'show',
          hidden: true,
        },
      },
    },
    {
      id: 'learningCenter',
      title: 'Show learning center content',
      type: 'object',
      properties: {
        'learningCenter.expanded': {
          description: 'Whether the learning center is expanded',
          type: 'boolean',
          default: true,
          hidden: true,
        },
      },
    },
    {
      id: 'preferences.terminal',
      title: 'Terminal',
      type: 'object',
      properties: {
        [`${TerminalSettings.SectionName}.${TerminalSettings.FontSize}`]: {
          description: 'Terminal font size, in pixels.',
          type: 'number',
          default: 10,
          minimum: 6,
          maximum: 100,
        },
        [`${TerminalSettings.SectionName}.${TerminalSettings.LineHeight}`]: {
          description:
            'Line height of the terminal. This number is multiplied by the terminal font size to get the actual terminal height in pixels.',
          type: 'number',
          default: 1,
          minimum: 1,
          maximum: 4,
        },
        [`${TerminalSettings.SectionName}.${TerminalSettings.Scrollback}`]: {
          description: 'The number of lines to keep in the terminal buffer.',
          type: 'number',
          default: 1000,
          minimum: 100,
          maximum: 100_000,
        },
      },
    },
    {
      id: 'preferences.navBar',
      title: 'Navigation Bar',
      type: 'object',
      properties: {
        'navbar.disabledItems': {
          description: 'Items being disabled in the navigation bar',
          type: 'array',
          default: [],
          hidden: true,
        },
        'navbar.itemOrder': {
          description: 'User-defined order of navigation items',
          type: 'array',
          default: [],
          hidden: true,
        },
      },
    },
    {
      id: 'preferences.editor',
      title: 'Editor',
      type: 'object',
      properties: {
        [`${EditorSettings.SectionName}.${EditorSettings.FontSize}`]: {
          description: 'Editor font size, in pixels.',
          type: 'number',
          default: 10,
          minimum: 6,
          maximum: 100,
        },
      },
    },
    {
      id: 'preferences.registries',
      title: 'Registries',
      type: 'object',
      properties: {
        [`${PreferredRegistriesSettings.SectionName}.${PreferredRegistriesSettings.Preferred}`]: {
          markdownDescription:
            'The preferred registries for pulling images, used in the order given. Write them without `https://`, for example `docker.io` or `ghcr.io`, and separate several by commas.',
          placeholder: 'docker.io, ghcr.io',
          type: 'string',
          default: 'docker.io',
          hidden: true,
        },
      },
    },
    {
      id: 'preferences.welcome',
      title: 'Welcome',
      type: 'object',
      properties: {
        [`${WelcomeSettings.SectionName}.${WelcomeSettings.Version}`]: {
          description: 'Latest version of the Welcome page shown.',
          type: 'string',
          hidden: true,
        },
      },
    },
    {
      id: 'preferences.libvelkorApi',
      title: 'LibvelkorApi',
      type: 'object',
      properties: {
        [`${LibvelkorApiSettings.SectionName}.${LibvelkorApiSettings.ForImageList}`]: {
          description: 'Enable using libvelkor API for image listing instead of compatibility api',
          type: 'boolean',
          default: true,
          hidden: true,
        },
      },
    },
  ];
}

/**
 * One object shared by all calls of `describePreferences`, unlike the nodes written out in there,
 * so it mustn't be changed in place. It can stand below the function that uses it because that
 * function runs only when `init` is called, after the module has loaded.
 */
const trayIconColor: IConfigurationNode = {
  id: 'preferences.trayiconcolor',
  title: 'Tray Icon Color',
  type: 'object',
  properties: {
    'preferences.TrayIconColor': {
      description: 'Force the tray icon color to be light or dark. (Requires restart)',
      type: 'string',
      enum: ['default', 'light', 'dark'],
      default: 'default',
    },
  },
};
