/*
 * Lists what is to be set going at the start, and what has to be undone when the application
 * quits. The steps share a few things through their second argument: the first two collect
 * notifications that the NotificationRegistry step hands on later, and steps with something to end
 * register it with onQuit. Storage and configuration come first, the extension loader comes after
 * the services above it, and the removal of leftovers stands at the end. Moving a step therefore
 * changes both what it finds at the start and what is still there when it ends.
 */
import { TrustedExtensions } from '../authentication/TrustedExtensions.ts';
import { Certificates } from '../certificates/Certificates.ts';
import { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { ExploreFeatures } from '../dashboard/ExploreFeatures.ts';
import { SystemOverviewStatus } from '../dashboard/SystemOverviewStatus.ts';
import { DialogRegistry } from '../dialogs/DialogRegistry.ts';
import { DockerCompatibility } from '../dockerCompatibility/DockerCompatibility.ts';
import { ContainerProviderRegistry } from '../engines/ContainerProviderRegistry.ts';
import { ExtensionsCatalog } from '../extensions/catalog/ExtensionsCatalog.ts';
import { RecommendationsRegistry } from '../extensions/catalog/RecommendationsRegistry.ts';
import { ExtensionDevelopmentFolders } from '../extensions/discovery/ExtensionDevelopmentFolders.ts';
import { ContributionManager } from '../extensions/dockerDesktop/ContributionManager.ts';
import { ExtensionDevelopment } from '../extensions/ExtensionDevelopment.ts';
import { ExtensionLoader } from '../extensions/ExtensionLoader.ts';
import { ExtensionsUpdater } from '../extensions/installation/ExtensionsUpdater.ts';
import { FeatureRegistry } from '../features/FeatureRegistry.ts';
import { ExperimentalFeatureFeedbackHandler } from '../feedback/ExperimentalFeatureFeedbackHandler.ts';
import { FileSystemMonitoring } from '../files/FileSystemMonitoring.ts';
import { HelpMenu } from '../help/HelpMenu.ts';
import { ImageFilesRegistry } from '../imageFiles/ImageFilesRegistry.ts';
import { VelkorKube } from '../kubernetes/generators/VelkorKube.ts';
import { KubernetesClient } from '../kubernetes/KubernetesClient.ts';
import { LinkSecurity } from '../links/LinkSecurity.ts';
import { ApplicationMenuCommands } from '../menus/ApplicationMenuCommands.ts';
import { NavigationManager } from '../navigation/NavigationManager.ts';
import { NotificationRegistry } from '../notifications/NotificationRegistry.ts';
import { AppearanceInit } from '../preferences/AppearanceInit.ts';
import { SharedPreferences } from '../preferences/SharedPreferences.ts';
import { AutostartEngine } from '../providers/AutostartEngine.ts';
import { ProviderRegistry } from '../providers/ProviderRegistry.ts';
import { ProxyService } from '../proxy/ProxyService.ts';
import { SafeStorageRegistry } from '../safeStorage/SafeStorageRegistry.ts';
import { PinRegistry } from '../statusbar/PinRegistry.ts';
import { StatusBarRegistry } from '../statusbar/StatusBarRegistry.ts';
import { TaskManager } from '../tasks/TaskManager.ts';
import { Telemetry } from '../telemetry/Telemetry.ts';
import { ColorRegistry } from '../theme/ColorRegistry.ts';
import { TroubleshootingHandler } from '../troubleshooting/TroubleshootingHandler.ts';
import { AppUpdater } from '../updates/AppUpdater.ts';
import { WebviewHttpServer } from '../webviews/WebviewHttpServer.ts';
import { answerPage } from './answerPage.ts';
import { DefaultCommands } from './DefaultCommands.ts';
import { FailureNotices } from './FailureNotices.ts';
import { removeLeftovers } from './removeLeftovers.ts';
import { type StartupStep, start } from './StartupStep.ts';

/**
 * The start of the application, in order: each step creates a service, with those that it needs, and sets it going. What is
 * registered to be waited for at the end ends in the opposite order.
 */
export const startupSteps: readonly StartupStep[] = [
  start(SafeStorageRegistry, async (safeStorage, { notifications, onQuit }) => {
    // What init reports can't be shown yet, because the NotificationRegistry step comes much
    // later. It is kept in the shared list until then; an empty result adds nothing.
    notifications.push(...(await safeStorage.init()));
    // This is the first hook registered in this list, so it runs after the others here: whatever
    // ends before it can still use the safe storage.
    onQuit(() => safeStorage.asyncDispose());
  }),
  start(ConfigurationRegistry, async (registry, { notifications, onConfigurationReady, onQuit }) => {
    // Appended behind the messages of the safe storage, so the user's notifications keep the order
    // of the steps.
    notifications.push(...(await registry.init()));
    onQuit(() => registry.asyncDispose());
    // Called after init has finished, so whoever receives the registry gets one that is already
    // initialized.
    onConfigurationReady(registry);
  }),
  start(ColorRegistry, registry => registry.init()),
  // Reading the system's authorities takes a while, in a thread of its own: only who needs them waits for it.
  start(Certificates, certificates => void certificates.init()),
  start(ProxyService, proxy => proxy.init()),
  start(Telemetry, async (telemetry, { onQuit }) => {
    await telemetry.init();
    // Registered after the configuration's hook and before those of the later steps, so telemetry
    // ends after the later ones and before the configuration.
    onQuit(() => telemetry.asyncDispose());
  }),
  start(TaskManager, manager => manager.init()),
  start(FeatureRegistry, registry => registry.init()),
  start(SharedPreferences, preferences => preferences.init()),
  start(ContainerProviderRegistry, registry => registry.init()),
  start(VelkorKube, generator => generator.init()),
  start(ImageFilesRegistry, registry => registry.init()),
  start(ProviderRegistry, registry => registry.init()),
  start(AutostartEngine, engine => engine.init()),
  start(DockerCompatibility, compatibility => compatibility.init()),
  start(HelpMenu, menu => menu.init()),
  start(NotificationRegistry, (registry, { notifications }) => {
    // Runs through the list once. A step that adds to `notifications` has to stand above this one,
    // or its messages aren't picked up by this loop.
    for (const notification of notifications) registry.addNotification(notification);
  }),
  start(FailureNotices, notices => notices.init()),
  start(StatusBarRegistry, registry => registry.init()),
  start(AppearanceInit, appearance => appearance.init()),
  start(DialogRegistry, registry => registry.init()),
  start(AppUpdater, (updater, { onQuit }) => {
    updater.init();
    // dispose is called inside an async function, so onQuit gets a promise as from the other
    // services, and an exception becomes a rejection.
    onQuit(async () => updater.dispose());
  }),
  start(DefaultCommands, commands => commands.init()),
  start(ApplicationMenuCommands, (commands, { applicationMenu }) => {
    // The step doesn't wait for the application menu: init runs when the promise is fulfilled,
    // which may be after later steps have begun.
    void applicationMenu.then(() => commands.init());
  }),
  start(WebviewHttpServer, async (server, { onQuit }) => {
    // Registered before the server starts, so that stop is also called when start fails or when
    // the application quits in the meantime.
    onQuit(() => server.stop());
    await server.start();
  }),
  start(ContributionManager, manager => manager.init()),
  start(NavigationManager),
  start(PinRegistry, registry => registry.init()),
  start(TroubleshootingHandler, handler => handler.init()),
  start(FileSystemMonitoring, (monitoring, { onQuit }) => onQuit(() => monitoring.asyncDispose())),
  start(KubernetesClient, (client, { onQuit }) => {
    client.init();
    onQuit(() => client.asyncDispose());
  }),
  start(TrustedExtensions, trusted => trusted.init()),
  start(ExtensionDevelopmentFolders, folders => folders.init()),
  start(ExtensionDevelopment, (development, { onQuit }) => {
    development.init();
    // Stands before the loader's hook, so development is disposed of after the extensions have
    // been.
    onQuit(async () => development.dispose());
  }),
  start(ExtensionLoader, async (loader, { onQuit }) => {
    // Registered before init, so quitting while extensions are still loading disposes of the
    // loader too. Of the hooks written here, the order at the end is updater of extensions,
    // loader, development, Kubernetes client, file monitoring, webview server, application
    // updater, telemetry, configuration, safe storage. The loader thus ends while the services
    // that its extensions may use are still there.
    onQuit(() => loader.asyncDispose());
    await loader.init();
  }),
  start(SystemOverviewStatus, status => status.init()),
  start(ExtensionsCatalog, catalog => catalog.init()),
  start(RecommendationsRegistry, registry => registry.init()),
  start(ExtensionsUpdater, (updater, { onQuit }) => {
    updater.init();
    // Registered after the loader's hook and so run before it: the updater is stopped before the
    // extensions are disposed of.
    onQuit(async () => updater.stop());
  }),
  start(ExploreFeatures, features => features.init()),
  start(ExperimentalFeatureFeedbackHandler, handler => handler.init()),
  start(LinkSecurity, security => security.setupSecurityRestrictionsOnLinks()),
  answerPage,
  removeLeftovers,
];
