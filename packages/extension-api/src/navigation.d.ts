import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { IconSource } from '@velkor-desktop/core-api/icon-source';
import type { ProviderContainerConnection } from './provider.d.ts';

export interface RouteSearchOptions {
  label?: string;
  /** The extension's icon when not given. A path is relative to the extension's folder. */
  icon?: IconSource;
}

/** Opens the application's pages, and the extension's own. Fails when what a page is to show doesn't exist. */
export interface NavigationNamespace {
  navigateToDashboard(): Promise<void>;
  navigateToContainers(): Promise<void>;
  navigateToContainer(id: string): Promise<void>;
  navigateToContainerLogs(id: string): Promise<void>;
  navigateToContainerInspect(id: string): Promise<void>;
  navigateToContainerTerminal(id: string): Promise<void>;
  navigateToImages(): Promise<void>;
  navigateToImage(id: string, engineId: string, tag: string): Promise<void>;
  navigateToImageRun(id: string, engineId: string, tag: string): Promise<void>;
  navigateToImageBuild(): Promise<void>;
  navigateToVolumes(): Promise<void>;
  navigateToVolume(name: string, engineId: string): Promise<void>;
  navigateToPods(): Promise<void>;
  navigateToPod(kind: string, name: string, engineId: string): Promise<void>;
  navigateToContribution(name: string): Promise<void>;
  navigateToWebview(webviewId: string): Promise<void>;
  navigateToAuthentication(): Promise<void>;
  navigateToResources(): Promise<void>;
  navigateToCliTools(): Promise<void>;
  navigateToEditProviderContainerConnection(connection: ProviderContainerConnection): Promise<void>;
  navigateToCreateProviderConnection(providerId: string): Promise<void>;
  /** The extension's own onboarding when no other is named. */
  navigateToOnboarding(extensionId?: string): Promise<void>;
  navigateToExtensionsCatalog(options?: { searchTerm?: string }): Promise<void>;

  /** Lets a command open a page of the extension; with search options the user finds it in the command palette. */
  register(routeId: string, commandId: string, searchOptions?: RouteSearchOptions): Disposable;
  /** Runs the command of a route of the extension with one argument, the list of those given here. */
  navigate(routeId: string, ...args: unknown[]): Promise<unknown>;
  /** Adds a step of the extension to the history that the user goes back and forward in. */
  pushHistoryEntry(entry: { id: string; label: string }): void;
  readonly onDidNavigateToHistoryEntry: Event<{ id: string }>;
}
