import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { inject, injectable } from 'inversify';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { IconRegistry } from '../icons/IconRegistry.ts';
import { MenuRegistry } from '../menus/MenuRegistry.ts';
import { NotificationRegistry } from '../notifications/NotificationRegistry.ts';
import { OnboardingRegistry } from '../onboarding/OnboardingRegistry.ts';
import { ColorRegistry } from '../theme/ColorRegistry.ts';
import { ViewRegistry } from '../views/ViewRegistry.ts';
import type { AnalyzedExtension } from './AnalyzedExtension.ts';
import { findUnreadableClauses } from './manifest/findUnreadableClauses.ts';

/** Hands what a manifest contributes to the services that it is for. */
@injectable()
export class ExtensionContributor {
  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(CommandRegistry) private readonly commandRegistry: CommandRegistry,
    @inject(MenuRegistry) private readonly menuRegistry: MenuRegistry,
    @inject(IconRegistry) private readonly iconRegistry: IconRegistry,
    @inject(ColorRegistry) private readonly colorRegistry: ColorRegistry,
    @inject(ViewRegistry) private readonly viewRegistry: ViewRegistry,
    @inject(OnboardingRegistry) private readonly onboardingRegistry: OnboardingRegistry,
    @inject(NotificationRegistry) private readonly notificationRegistry: NotificationRegistry,
  ) {}

  /** In place of the settings that an earlier version of the extension declared. A stopped one keeps them. */
  registerConfiguration({ id, manifest }: AnalyzedExtension): void {
    this.removeConfiguration(id);
    const configuration = manifest.contributes?.configuration;
    if (!configuration) return;
    this.configurationRegistry.registerConfigurations([
      {
        ...configuration,
        id: `preferences.${id}`,
        title: `Extension: ${configuration.title || manifest.displayName}`,
        extension: { id },
      },
    ]);
  }

  /** The values stay. */
  removeConfiguration(extensionId: string): void {
    this.configurationRegistry.deregisterExtension(extensionId);
  }

  /** Ends with the extension, but for its icons, which others may show. */
  register(extension: AnalyzedExtension): void {
    const { id } = extension;
    const contributions = extension.manifest.contributes ?? {};
    for (const clause of findUnreadableClauses(contributions)) {
      console.warn(`Extension ${id}: the when-clause "${clause}" can't be read, and so never holds`);
    }
    const { commands, menus, icons, themes, views, onboarding } = contributions;
    if (commands) extension.own(this.commandRegistry.registerCommandsFromExtension(id, commands));
    if (menus) extension.own(this.menuRegistry.registerMenus(menus));
    if (icons) this.iconRegistry.registerIconContribution(extension, icons);
    if (themes) extension.own(this.colorRegistry.registerExtensionThemes(extension, themes));
    if (views) extension.own(this.viewRegistry.registerViews(id, views));
    if (onboarding) extension.own(this.onboardingRegistry.registerOnboarding(extension, onboarding));
    extension.own(this.notificationRegistry.registerExtension(id));
  }

  /** The extension was disabled or removed: a user who chose one of its themes goes back to the system's. */
  async forgetThemes(extensionId: string): Promise<void> {
    await this.colorRegistry.forgetExtensionThemes(extensionId);
  }
}
