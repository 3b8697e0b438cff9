/*
 * Gathers by constructor injection the registries and services that the functions building the API
 * namespaces draw on, so that one object can be handed to all of them. It has no logic of its own:
 * inversify resolves the tokens, and the parameter properties keep the results as readonly fields.
 * Functions such as createCli name the few fields they use with `Pick<ApiServices, ...>` and
 * destructure them, so they can also be called with a small object in place of the whole class.
 * The field names are therefore the contract between this class and those functions.
 */
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { AuthenticationProviderRegistry } from '../../authentication/AuthenticationProviderRegistry.ts';
import { CliToolRegistry } from '../../cliTools/CliToolRegistry.ts';
import { CommandRegistry } from '../../commands/CommandRegistry.ts';
import { ContextRegistry } from '../../context/ContextRegistry.ts';
import { CustomPickRegistry } from '../../dialogs/CustomPickRegistry.ts';
import { DialogRegistry } from '../../dialogs/DialogRegistry.ts';
import { InputQuickPickRegistry } from '../../dialogs/InputQuickPickRegistry.ts';
import { MessageBox } from '../../dialogs/MessageBox.ts';
import { ContainerProviderRegistry } from '../../engines/ContainerProviderRegistry.ts';
import { Exec } from '../../exec/Exec.ts';
import { FileSystemMonitoring } from '../../files/FileSystemMonitoring.ts';
import { Host } from '../../host/Host.ts';
import { ShellType } from '../../host/ShellType.ts';
import { ImageCheckerRegistry } from '../../imageCheckers/ImageCheckerRegistry.ts';
import { ImageFilesRegistry } from '../../imageFiles/ImageFilesRegistry.ts';
import { ImageRegistry } from '../../imageRegistry/ImageRegistry.ts';
import { KubernetesGeneratorRegistry } from '../../kubernetes/generators/KubernetesGeneratorRegistry.ts';
import { KubernetesClient } from '../../kubernetes/KubernetesClient.ts';
import { ExternalLinks } from '../../links/ExternalLinks.ts';
import { NavigationManager } from '../../navigation/NavigationManager.ts';
import { NotificationRegistry } from '../../notifications/NotificationRegistry.ts';
import { ProductConfiguration } from '../../product/ProductConfiguration.ts';
import { ProviderRegistry } from '../../providers/ProviderRegistry.ts';
import { ProxyService } from '../../proxy/ProxyService.ts';
import { StatusBarRegistry } from '../../statusbar/StatusBarRegistry.ts';
import { ProgressService } from '../../tasks/ProgressService.ts';
import { Telemetry } from '../../telemetry/Telemetry.ts';
import { TrayMenuRegistry } from '../../tray/TrayMenuRegistry.ts';
import { WebviewRegistry } from '../../webviews/WebviewRegistry.ts';
import { ActivatedExtensions } from '../ActivatedExtensions.ts';
import { ExtensionApiVersion } from './ExtensionApiVersion.ts';

/** What the namespaces of the API stand on. */
@injectable()
export class ApiServices {
  /**
   * Inversify resolves the parameters before the object exists, so one token that the container
   * cannot resolve fails the whole API and not just the namespace that needs it. Tokens have to
   * exist at run time, which is why the classes are imported as values and IConfigurationRegistry
   * serves as both type and token. Shell is imported as a type only and is gone after compiling,
   * so ShellType is its token, and Pick narrows the field to app and clipboard. The order of the
   * parameters has no meaning for injection, but renaming one breaks the functions that
   * destructure it.
   */
  constructor(
    @inject(ActivatedExtensions) readonly activatedExtensions: ActivatedExtensions,
    @inject(AuthenticationProviderRegistry)
    readonly authenticationProviderRegistry: AuthenticationProviderRegistry,
    @inject(CliToolRegistry) readonly cliToolRegistry: CliToolRegistry,
    @inject(CommandRegistry) readonly commandRegistry: CommandRegistry,
    @inject(IConfigurationRegistry) readonly configurationRegistry: IConfigurationRegistry,
    @inject(ContainerProviderRegistry) readonly containerProviderRegistry: ContainerProviderRegistry,
    @inject(ContextRegistry) readonly contextRegistry: ContextRegistry,
    @inject(CustomPickRegistry) readonly customPickRegistry: CustomPickRegistry,
    @inject(DialogRegistry) readonly dialogRegistry: DialogRegistry,
    @inject(Exec) readonly exec: Exec,
    @inject(ExtensionApiVersion) readonly apiVersion: ExtensionApiVersion,
    @inject(ExternalLinks) readonly links: ExternalLinks,
    @inject(FileSystemMonitoring) readonly fileSystemMonitoring: FileSystemMonitoring,
    @inject(Host) readonly host: Host,
    @inject(ImageRegistry) readonly imageRegistry: ImageRegistry,
    @inject(ImageCheckerRegistry) readonly imageCheckerRegistry: ImageCheckerRegistry,
    @inject(ImageFilesRegistry) readonly imageFilesRegistry: ImageFilesRegistry,
    @inject(InputQuickPickRegistry) readonly inputQuickPickRegistry: InputQuickPickRegistry,
    @inject(KubernetesClient) readonly kubernetesClient: KubernetesClient,
    @inject(KubernetesGeneratorRegistry) readonly kubernetesGeneratorRegistry: KubernetesGeneratorRegistry,
    @inject(MessageBox) readonly messageBox: MessageBox,
    @inject(NavigationManager) readonly navigationManager: NavigationManager,
    @inject(NotificationRegistry) readonly notificationRegistry: NotificationRegistry,
    @inject(ProductConfiguration) readonly product: ProductConfiguration,
    @inject(ProgressService) readonly progressService: ProgressService,
    @inject(ProviderRegistry) readonly providerRegistry: ProviderRegistry,
    @inject(ProxyService) readonly proxyService: ProxyService,
    @inject(ShellType) readonly shell: Pick<Shell, 'app' | 'clipboard'>,
    @inject(StatusBarRegistry) readonly statusBarRegistry: StatusBarRegistry,
    @inject(Telemetry) readonly telemetry: Telemetry,
    @inject(TrayMenuRegistry) readonly trayMenuRegistry: TrayMenuRegistry,
    @inject(WebviewRegistry) readonly webviewRegistry: WebviewRegistry,
  ) {}
}
