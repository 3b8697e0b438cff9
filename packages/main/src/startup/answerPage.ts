/*
 * Connects the page's requests to the services that answer them, in one synchronous pass over the
 * container. Services whose methods match a bridge description go straight to requests.answer; the
 * others are passed to a handle function for their area, together with the shared registries, and
 * with streams where needed. It also registers what must be closed before the application ends.
 * PluginSystem has to bind its constants before this runs, and the extensions start only after the
 * startup steps. If one service can't be created, the exception leaves the function and the
 * registrations below it don't happen.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { authentication } from '@velkor-desktop/core-api/bridge/authentication';
import { colors } from '@velkor-desktop/core-api/bridge/colors';
import { configuration } from '@velkor-desktop/core-api/bridge/configuration';
import { dockerCompatibility } from '@velkor-desktop/core-api/bridge/dockerCompatibility';
import { experimentalConfiguration } from '@velkor-desktop/core-api/bridge/experimentalConfiguration';
import { listOrganizer } from '@velkor-desktop/core-api/bridge/listOrganizer';
import { welcome } from '@velkor-desktop/core-api/bridge/welcome';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { AuthenticationProviderRegistry } from '../authentication/AuthenticationProviderRegistry.ts';
import { CliToolRegistry } from '../cliTools/CliToolRegistry.ts';
import { handleCliToolRequests } from '../cliTools/handleCliToolRequests.ts';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { handleCommandRequests } from '../commands/handleCommandRequests.ts';
import { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { ExperimentalConfigurationManager } from '../configuration/ExperimentalConfigurationManager.ts';
import { handleContainerfileRequests } from '../containerfiles/handleContainerfileRequests.ts';
import { ContextRegistry } from '../context/ContextRegistry.ts';
import { handleContextRequests } from '../context/handleContextRequests.ts';
import { ExploreFeatures } from '../dashboard/ExploreFeatures.ts';
import { handleDashboardRequests } from '../dashboard/handleDashboardRequests.ts';
import { CustomPickRegistry } from '../dialogs/CustomPickRegistry.ts';
import { DialogRegistry } from '../dialogs/DialogRegistry.ts';
import { handleDialogRequests } from '../dialogs/handleDialogRequests.ts';
import { InputQuickPickRegistry } from '../dialogs/InputQuickPickRegistry.ts';
import { MessageBox } from '../dialogs/MessageBox.ts';
import { DockerCompatibility } from '../dockerCompatibility/DockerCompatibility.ts';
import { DocumentationService } from '../documentation/DocumentationService.ts';
import { handleDocumentationRequests } from '../documentation/handleDocumentationRequests.ts';
import { ContainerProviderRegistry } from '../engines/ContainerProviderRegistry.ts';
import { handleEngineRequests } from '../engines/handleEngineRequests.ts';
import { ExtensionsCatalog } from '../extensions/catalog/ExtensionsCatalog.ts';
import { FeaturedExtensions } from '../extensions/catalog/FeaturedExtensions.ts';
import { handleCatalogRequests } from '../extensions/catalog/handleCatalogRequests.ts';
import { RecommendationsRegistry } from '../extensions/catalog/RecommendationsRegistry.ts';
import { ExtensionDevelopmentFolders } from '../extensions/discovery/ExtensionDevelopmentFolders.ts';
import { ContributionManager } from '../extensions/dockerDesktop/ContributionManager.ts';
import { DockerDesktopPluginHost } from '../extensions/dockerDesktop/DockerDesktopPluginHost.ts';
import { DockerPluginAdapter } from '../extensions/dockerDesktop/DockerPluginAdapter.ts';
import { handleDockerDesktopRequests } from '../extensions/dockerDesktop/handleDockerDesktopRequests.ts';
import { ExtensionLoader } from '../extensions/ExtensionLoader.ts';
import { handleExtensionRequests } from '../extensions/handleExtensionRequests.ts';
import { ExtensionInstaller } from '../extensions/installation/ExtensionInstaller.ts';
import { ExtensionsUpdater } from '../extensions/installation/ExtensionsUpdater.ts';
import { handleInstallationRequests } from '../extensions/installation/handleInstallationRequests.ts';
import { FeedbackHandler } from '../feedback/FeedbackHandler.ts';
import { handleFeedbackRequests } from '../feedback/handleFeedbackRequests.ts';
import { Host } from '../host/Host.ts';
import { ShellType } from '../host/ShellType.ts';
import { UsageTracker } from '../host/UsageTracker.ts';
import { handleIconRequests } from '../icons/handleIconRequests.ts';
import { IconRegistry } from '../icons/IconRegistry.ts';
import { ImageCheckerRegistry } from '../imageCheckers/ImageCheckerRegistry.ts';
import { handleImageInspectionRequests } from '../imageFiles/handleImageInspectionRequests.ts';
import { ImageFilesRegistry } from '../imageFiles/ImageFilesRegistry.ts';
import { handleImageRegistryRequests } from '../imageRegistry/handleImageRegistryRequests.ts';
import { ImageRegistry } from '../imageRegistry/ImageRegistry.ts';
import { handleKubernetesGeneratorRequests } from '../kubernetes/generators/handleKubernetesGeneratorRequests.ts';
import { KubernetesGeneratorRegistry } from '../kubernetes/generators/KubernetesGeneratorRegistry.ts';
import { handleKubernetesRequests } from '../kubernetes/handleKubernetesRequests.ts';
import { KubernetesClient } from '../kubernetes/KubernetesClient.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { ListOrganizerRegistry } from '../listOrganizer/ListOrganizerRegistry.ts';
import { handleMenuRequests } from '../menus/handleMenuRequests.ts';
import { MenuRegistry } from '../menus/MenuRegistry.ts';
import { handleNavigationRequests } from '../navigation/handleNavigationRequests.ts';
import { NavigationManager } from '../navigation/NavigationManager.ts';
import { handleNotificationRequests } from '../notifications/handleNotificationRequests.ts';
import { NotificationRegistry } from '../notifications/NotificationRegistry.ts';
import { handleOnboardingRequests } from '../onboarding/handleOnboardingRequests.ts';
import { OnboardingRegistry } from '../onboarding/OnboardingRegistry.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { handleProviderConnectionRequests } from '../providers/handleProviderConnectionRequests.ts';
import { handleProviderRequests } from '../providers/handleProviderRequests.ts';
import { ProviderRegistry } from '../providers/ProviderRegistry.ts';
import { handleProxyRequests } from '../proxy/handleProxyRequests.ts';
import { ProxyService } from '../proxy/ProxyService.ts';
import { handleStatusBarRequests } from '../statusbar/handleStatusBarRequests.ts';
import { PinRegistry } from '../statusbar/PinRegistry.ts';
import { StatusBarRegistry } from '../statusbar/StatusBarRegistry.ts';
import { handleSystemRequests } from '../system/handleSystemRequests.ts';
import { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import { handleTaskRequests } from '../tasks/handleTaskRequests.ts';
import { TaskConnectionHelper } from '../tasks/TaskConnectionHelper.ts';
import { TaskManager } from '../tasks/TaskManager.ts';
import { handleTelemetryRequests } from '../telemetry/handleTelemetryRequests.ts';
import { Telemetry } from '../telemetry/Telemetry.ts';
import { ColorRegistry } from '../theme/ColorRegistry.ts';
import { handleTroubleshootingRequests } from '../troubleshooting/handleTroubleshootingRequests.ts';
import { TroubleshootingHandler } from '../troubleshooting/TroubleshootingHandler.ts';
import { AppUpdater } from '../updates/AppUpdater.ts';
import { handleUpdateRequests } from '../updates/handleUpdateRequests.ts';
import { ReleaseNotesReader } from '../updates/ReleaseNotesReader.ts';
import { handleViewRequests } from '../views/handleViewRequests.ts';
import { ViewRegistry } from '../views/ViewRegistry.ts';
import { DevToolsManager } from '../webviews/DevToolsManager.ts';
import { handleWebviewRequests } from '../webviews/handleWebviewRequests.ts';
import { WebviewHttpServer } from '../webviews/WebviewHttpServer.ts';
import { WebviewRegistry } from '../webviews/WebviewRegistry.ts';
import { WelcomeMessagesProvider } from '../welcome/WelcomeMessagesProvider.ts';
import { EmbeddedViews } from '../window/EmbeddedViews.ts';
import type { Startup } from './StartupStep.ts';

/** Registers the answers to everything that the page can ask. */
export function answerPage({ container, requests, streams, onQuit }: Startup): void {
  // A bridge description from core-api is paired here with the object that answers it.
  // container.get returns at once and throws for a service that can only be created
  // asynchronously. The container's default scope is Singleton, so asking for the same class again
  // further down gives the same instance.
  requests.answer(configuration, container.get(ConfigurationRegistry));
  requests.answer(experimentalConfiguration, container.get(ExperimentalConfigurationManager));
  requests.answer(dockerCompatibility, container.get(DockerCompatibility));
  requests.answer(colors, container.get(ColorRegistry));
  requests.answer(listOrganizer, container.get(ListOrganizerRegistry));
  requests.answer(welcome, container.get(WelcomeMessagesProvider));

  const authenticationProviders = container.get(AuthenticationProviderRegistry);
  // The third argument supplies answers whose names differ from the registry's own methods.
  requests.answer(authentication, authenticationProviders, {
    // A sign-in carries the id of a session request, not of a provider; the registry finds what
    // belongs to it.
    requestAuthenticationProviderSignIn: (requestId: string) =>
      authenticationProviders.executeSessionRequest(requestId),
    // Signing out needs both ids, since the provider alone doesn't say which session is to end.
    requestAuthenticationProviderSignOut: (providerId: string, sessionId: string) =>
      authenticationProviders.signOut(providerId, sessionId),
  });

  // These five are held in constants because several handlers below must work on the same objects.
  // The task manager, for one, goes to the task requests, the engines and the connection tasks.
  const taskManager = container.get(TaskManager);
  // One registry for all handlers that take tokens: a token registered through one of them can be
  // found through another, as when a pull begun by an engine request is cancelled by a separate
  // request.
  const cancellationTokenRegistry = container.get(CancellationTokenRegistry);
  const dialogRegistry = container.get(DialogRegistry);
  const navigationManager = container.get(NavigationManager);
  const providerRegistry = container.get(ProviderRegistry);
  handleTaskRequests(requests, taskManager, cancellationTokenRegistry);
  const engines = container.get(ContainerProviderRegistry);
  // Before the extensions stop, through which the engines are reached.
  onQuit(() => engines.shells.asyncDispose());
  // PluginSystem puts each new function at the front of its list, so at the end these three run in
  // reverse: connection shells, then archive files, then engine shells. They are registered one by
  // one because each gets its own time limit and its own catch; when one fails or hangs, the next
  // still gets its turn.
  onQuit(() => engines.archiveFiles.asyncDispose());
  // The shells into provider connections belong to the provider registry, so closing the engines'
  // shells doesn't cover them.
  onQuit(() => providerRegistry.connectionShells.asyncDispose());
  // The engine requests touch the most other services, which therefore come as one named object.
  // The type arguments state what the container returns for a key; nothing checks them at run
  // time.
  handleEngineRequests(
    requests,
    engines,
    {
      taskManager,
      cancellationTokenRegistry,
      dialogRegistry,
      navigationManager,
      apiSender: container.get<ApiSender>(ApiSenderType),
      telemetry: container.get<UsageTracker>(UsageTracker),
    },
    streams,
  );
  // Two registries for looking into images, one for checkers and one for files, passed together as
  // one argument.
  const imageInspectors = {
    checkers: container.get(ImageCheckerRegistry),
    files: container.get(ImageFilesRegistry),
  };
  // The listings come from the engines object fetched above, so inspection looks images up where
  // the engine requests do.
  const { imageListings } = engines;
  handleImageInspectionRequests(requests, imageInspectors, imageListings, cancellationTokenRegistry);
  handleImageRegistryRequests(requests, container.get(ImageRegistry), cancellationTokenRegistry);
  // Takes no service from the container, so it depends on nothing that is set up here.
  handleContainerfileRequests(requests);
  handleKubernetesGeneratorRequests(requests, container.get(KubernetesGeneratorRegistry));
  // streams is built from the requests and from the function that sends to the page, so a handler
  // that has it can send data to the page besides returning an answer. The same object is shared
  // by all handlers that take it.
  handleKubernetesRequests(requests, container.get(KubernetesClient), cancellationTokenRegistry, streams);
  handleProviderRequests(requests, providerRegistry, cancellationTokenRegistry, streams);
  // Made by hand and not by the container, so this instance is known only here. Provider
  // connections and command line tools share it, and it works on the same tokens and tasks as the
  // handlers above.
  const connectionTasks = new TaskConnectionHelper(cancellationTokenRegistry, taskManager);
  handleProviderConnectionRequests(requests, providerRegistry, connectionTasks, navigationManager, streams);
  handleCliToolRequests(
    requests,
    container.get(CliToolRegistry),
    connectionTasks,
    navigationManager,
    streams,
  );
  handleProxyRequests(requests, container.get(ProxyService));
  // This is the loader that PluginSystem starts after the startup steps. Requests about extensions
  // can therefore arrive before any extension has been started.
  handleExtensionRequests(
    requests,
    container.get(ExtensionLoader),
    container.get(ExtensionDevelopmentFolders),
  );
  // PluginSystem calls init on the featured extensions only once the start of the extensions is
  // over, without waiting for it. Until then the object registered here exists but has not been
  // initialised.
  handleCatalogRequests(
    requests,
    container.get(ExtensionsCatalog),
    container.get(FeaturedExtensions),
    container.get(RecommendationsRegistry),
  );
  // The sender and the shell are found by keys that are not classes, hence the explicit types.
  // Both are constants that PluginSystem bound earlier, and so is the object for the embedded
  // views.
  handleDockerDesktopRequests(
    requests,
    {
      contributionManager: container.get(ContributionManager),
      pluginHost: container.get(DockerDesktopPluginHost),
      adapter: container.get(DockerPluginAdapter),
      embeddedViews: container.get(EmbeddedViews),
      apiSender: container.get<ApiSender>(ApiSenderType),
      shell: container.get<Shell>(ShellType),
    },
    streams,
  );
  // PluginSystem asks this same EmbeddedViews object whether a sender other than the main page may
  // make a request. Another instance here would know nothing of the views that object keeps.
  handleWebviewRequests(requests, {
    registry: container.get(WebviewRegistry),
    server: container.get(WebviewHttpServer),
    devTools: container.get(DevToolsManager),
    embeddedViews: container.get(EmbeddedViews),
  });
  // Getting the updater here may create it but doesn't start it; PluginSystem does that after the
  // extensions.
  handleInstallationRequests(
    requests,
    container.get(ExtensionInstaller),
    container.get(ExtensionsUpdater),
    streams,
  );
  handleDashboardRequests(requests, container.get(ExploreFeatures));
  // The registry into which FailureNotices puts its notices, so the page's requests reach those as
  // well.
  handleNotificationRequests(requests, container.get(NotificationRegistry));
  handleStatusBarRequests(requests, container.get(StatusBarRegistry), container.get(PinRegistry));
  // The dialog registry is the one given to the engine requests. A dialog opened there and an
  // answer sent by the page thus meet in the same place.
  handleDialogRequests(requests, {
    messageBox: container.get(MessageBox),
    inputQuickPickRegistry: container.get(InputQuickPickRegistry),
    customPickRegistry: container.get(CustomPickRegistry),
    dialogRegistry,
  });
  // DefaultCommands registers its ids in this same registry, which is how the page can run
  // pullImage or openExternal.
  handleCommandRequests(requests, container.get(CommandRegistry));
  handleContextRequests(requests, container.get(ContextRegistry));
  handleMenuRequests(requests, container.get(MenuRegistry));
  handleViewRequests(requests, container.get(ViewRegistry));
  handleIconRequests(requests, container.get(IconRegistry));
  // Shared with the engine, connection and tool handlers, and with the troubleshooting command.
  handleNavigationRequests(requests, navigationManager);
  handleOnboardingRequests(requests, container.get(OnboardingRegistry));
  handleTelemetryRequests(requests, container.get(Telemetry));
  handleFeedbackRequests(requests, container.get(FeedbackHandler));
  handleDocumentationRequests(requests, container.get(DocumentationService));
  handleTroubleshootingRequests(requests, container.get(TroubleshootingHandler));
  // Updates need the command registry too, and get the instance that already answers the command
  // requests.
  handleUpdateRequests(
    requests,
    container.get(AppUpdater),
    container.get(ReleaseNotesReader),
    container.get(CommandRegistry),
  );
  // Shell, host, product and links existed before the container and were bound as constants, so
  // nothing is created here. The links object is also the one behind the openExternal command.
  handleSystemRequests(requests, {
    shell: container.get<Shell>(ShellType),
    host: container.get<Host>(Host),
    product: container.get<ProductConfiguration>(ProductConfiguration),
    links: container.get(ExternalLinks),
  });
}
