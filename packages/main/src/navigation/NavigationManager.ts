/*
 * Sends the page "navigate" messages that name a page and its parameters. Methods that open one
 * container, image, volume, pod, contribution, webview or onboarding check first that it is there,
 * and throw through mustExist before a message leaves. A route works differently: it ties an id to
 * a command, and going to it runs that command. Steps of extensions are pushed out as messages and
 * come back through an emitter for each extension. The commands of init and those emitters last
 * until dispose.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { type Event, EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { IconSource } from '@velkor-desktop/core-api/icon-source';
import { NavigationPage, type NavigationRequest } from '@velkor-desktop/core-api/navigation-page';
import type {
  NavigationHistoryEntry,
  NavigationSearchEntryInfo,
} from '@velkor-desktop/core-api/navigation-route';
import type { ProviderConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { requestForConnection } from '@velkor-desktop/core-api/requestForConnection';
import { inject, injectable, optional, postConstruct, preDestroy } from 'inversify';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { OnboardingRegistry } from '../onboarding/OnboardingRegistry.ts';
import { ContributedPages, EngineResources, ProviderIds, WebviewPages } from './NavigationTargets.ts';

/** A page of an extension, which a command opens. */
interface NavigationRoute {
  /**
   * Unique among the registered routes, since registerRoute refuses an id that is taken.
   */
  routeId: string;
  /**
   * Looked up only when the route is used, so the command may be registered after the route.
   */
  commandId: string;
  /** Makes the command palette find the route. */
  searchEntry?: { label: string; icon: IconSource };
}

/**
 * The pages that #openContainer accepts. They share one parameter, the container's id, so a page
 * that needs more does not belong here.
 */
type ContainerPage = 'container' | 'container-logs' | 'container-inspect' | 'container-terminal';
type ImagePage = 'image' | 'image-run';

/** A container connection as its extension knows it. */
interface ContainerConnection {
  providerId: string;
  connection: { name: string };
}

/**
 * Asks the page to open one of its pages, after a look whether what it is to show is there. Keeps the routes of extensions,
 * and tells extensions when the user goes back to a step of theirs.
 */
@injectable()
export class NavigationManager {
  /**
   * Keyed by routeId. The insertion order is also the order in which getSearchableRoutes lists
   * them.
   */
  readonly #routes = new Map<string, NavigationRoute>();
  /** By extension. */
  readonly #history = new Map<string, EventEmitter<{ id: string }>>();
  /**
   * Holds only what init registers. Whoever else calls registerRoute owns the Disposable that it
   * returns.
   */
  readonly #registrations: Disposable[] = [];

  /**
   * The two optional services may be undefined. Opening a contribution or a webview then fails as
   * if the page did not exist.
   */
  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(EngineResources) private readonly engineResources: EngineResources,
    @inject(ContributedPages) @optional() private readonly contributedPages: ContributedPages | undefined,
    @inject(ProviderIds) private readonly providerIds: ProviderIds,
    @inject(WebviewPages) @optional() private readonly webviewPages: WebviewPages | undefined,
    @inject(CommandRegistry) private readonly commandRegistry: CommandRegistry,
    @inject(OnboardingRegistry) private readonly onboardingRegistry: OnboardingRegistry,
  ) {}

  /**
   * Inversify calls this once the constructor has run. Code that builds the manager by hand has to
   * call it itself, or the commands are missing.
   */
  @postConstruct()
  init(): void {
    const category = 'Navigation';
    // Each call returns a Disposable, which is kept for dispose. The kubernetes route has no
    // search entry, so registering it announces nothing, and its command must exist by the time
    // navigateToRoute is called.
    this.#registrations.push(
      this.commandRegistry.registerCommand('navigation.goBack', () =>
        this.apiSender.send('navigation-go-back'),
      ),
      this.commandRegistry.registerCommand('navigation.goForward', () =>
        this.apiSender.send('navigation-go-forward'),
      ),
      this.commandRegistry.registerCommand('navigateToResources', () => this.navigateToResources()),
      this.registerRoute({ routeId: 'kubernetes', commandId: 'kubernetes-navigation' }),
      this.commandRegistry.registerCommandPalette(
        { command: 'navigation.goBack', title: 'Go Back', category },
        { command: 'navigation.goForward', title: 'Go Forward', category },
      ),
    );
  }

  @preDestroy()
  dispose(): void {
    // The splice empties the list as it hands it over, so a second dispose finds nothing to undo.
    for (const registration of this.#registrations.splice(0)) registration.dispose();
    for (const emitter of this.#history.values()) emitter.dispose();
    // With the map empty, a later subscription gets a new emitter instead of a disposed one.
    this.#history.clear();
  }

  /**
   * Sends the request without a check. Methods that must know whether the target exists find out
   * before they call this.
   */
  navigateTo(request: NavigationRequest): void {
    this.apiSender.send('navigate', request);
  }

  /**
   * As arrow functions in fields, these keep their "this" when they are passed on as bare
   * callbacks.
   */
  readonly navigateToDashboard = (): void => this.navigateTo({ page: NavigationPage.DASHBOARD });
  readonly navigateToContainers = (): void => this.navigateTo({ page: NavigationPage.CONTAINERS });
  readonly navigateToImages = (): void => this.navigateTo({ page: NavigationPage.IMAGES });
  readonly navigateToVolumes = (): void => this.navigateTo({ page: NavigationPage.VOLUMES });
  readonly navigateToPods = (): void => this.navigateTo({ page: NavigationPage.VELKOR_PODS });
  readonly navigateToAuthentication = (): void => this.navigateTo({ page: NavigationPage.AUTHENTICATION });
  readonly navigateToResources = (): void => this.navigateTo({ page: NavigationPage.RESOURCES });
  readonly navigateToCliTools = (): void => this.navigateTo({ page: NavigationPage.CLI_TOOLS });
  readonly navigateToHelp = (): void => this.navigateTo({ page: NavigationPage.HELP });
  readonly navigateToTroubleshooting = (): void => this.navigateTo({ page: NavigationPage.TROUBLESHOOTING });

  /**
   * This and the next three differ only in the page. The promise rejects when the engines don't
   * have the container, and no message is sent.
   */
  readonly navigateToContainer = (id: string): Promise<void> =>
    this.#openContainer(NavigationPage.CONTAINER, id);
  readonly navigateToContainerLogs = (id: string): Promise<void> =>
    this.#openContainer(NavigationPage.CONTAINER_LOGS, id);
  readonly navigateToContainerInspect = (id: string): Promise<void> =>
    this.#openContainer(NavigationPage.CONTAINER_INSPECT, id);
  readonly navigateToContainerTerminal = (id: string): Promise<void> =>
    this.#openContainer(NavigationPage.CONTAINER_TERMINAL, id);

  /**
   * Id, engine and tag are checked together and all go to the page.
   */
  readonly navigateToImage = (id: string, engineId: string, tag: string): Promise<void> =>
    this.#openImage(NavigationPage.IMAGE, { id, engineId, tag });
  readonly navigateToImageRun = (id: string, engineId: string, tag: string): Promise<void> =>
    this.#openImage(NavigationPage.IMAGE_RUN, { id, engineId, tag });

  /** Without a task the page starts a new build. */
  navigateToImageBuild(taskId?: number): void {
    // The number is sent as a string. Only a missing task gives undefined: task 0 becomes "0",
    // because "?." does not stop at zero.
    this.navigateTo({ page: NavigationPage.IMAGE_BUILD, parameters: { taskId: taskId?.toString() } });
  }

  /**
   * A volume is looked up by its name within one engine, so both values are needed to find it and
   * to open it.
   */
  async navigateToVolume(name: string, engineId: string): Promise<void> {
    const exists = await this.engineResources.volumeExist(name, engineId);
    mustExist(exists, `Volume with id ${name} and engine id ${engineId}`);
    this.navigateTo({ page: NavigationPage.VOLUME, parameters: { name, engineId } });
  }

  /**
   * The kind serves the check and the error message. The page receives the name and the engine id.
   */
  async navigateToPod(kind: string, name: string, engineId: string): Promise<void> {
    const exists = await this.engineResources.podExist(kind, name, engineId);
    mustExist(exists, `Pod with kind ${kind}, name ${name} and engine id ${engineId}`);
    this.navigateTo({ page: NavigationPage.VELKOR_POD, parameters: { name, engineId } });
  }

  async navigateToContribution(name: string): Promise<void> {
    // Without the service the expression is undefined, which mustExist treats like false. As the
    // method is async, the error reaches the caller as a rejection.
    const exists = this.contributedPages?.listContributions().some(page => page.name === name);
    mustExist(exists, `Contribution with name ${name}`);
    this.navigateTo({ page: NavigationPage.CONTRIBUTION, parameters: { name } });
  }

  async navigateToWebview(id: string): Promise<void> {
    // Webviews are matched by id, contributions by name.
    const exists = this.webviewPages?.listWebviews().some(page => page.id === id);
    mustExist(exists, `Webview with id ${id}`);
    this.navigateTo({ page: NavigationPage.WEBVIEW, parameters: { id } });
  }

  async navigateToOnboarding(extensionId: string): Promise<void> {
    // True only between registerOnboarding and the disposal of that registration.
    const exists = this.onboardingRegistry.getOnboarding(extensionId) !== undefined;
    mustExist(exists, `Onboarding with extension id ${extensionId}`);
    this.navigateTo({ page: NavigationPage.ONBOARDING, parameters: { extensionId } });
  }

  /** The task is one of the page's own. */
  navigateToProviderTask(internalId: string, taskId: number): void {
    // Sent without a check, with the task id as a string.
    this.navigateTo({
      page: NavigationPage.PROVIDER_TASK,
      parameters: { internalId, taskId: taskId.toString() },
    });
  }

  navigateToProviderConnection(internalProviderId: string, connection: ProviderConnectionInfo): void {
    const request = requestForConnection(internalProviderId, connection);
    // Without a request for this connection nothing is sent, and the caller gets no error.
    if (request) this.navigateTo(request);
  }

  async navigateToEditProviderContainerConnection({
    providerId,
    connection,
  }: ContainerConnection): Promise<void> {
    // The name travels as base64 of its UTF-8 bytes: "kind" becomes "a2luZA==". Whoever reads this
    // parameter has to decode it.
    const name = Buffer.from(connection.name).toString('base64');
    this.navigateTo({
      page: NavigationPage.EDIT_CONTAINER_CONNECTION,
      parameters: { provider: this.providerIds.getMatchingProviderInternalId(providerId), name },
    });
  }

  /**
   * Takes the id that the extension uses and sends the internal one, by which the page knows the
   * provider.
   */
  async navigateToCreateProviderConnection(providerId: string): Promise<void> {
    this.navigateTo({
      page: NavigationPage.CREATE_PROVIDER_CONNECTION,
      parameters: { provider: this.providerIds.getMatchingProviderInternalId(providerId) },
    });
  }

  /**
   * The default lets callers leave the argument out, and the search term is then undefined.
   */
  navigateToExtensionsCatalog({ searchTerm }: { searchTerm?: string } = {}): void {
    this.navigateTo({ page: NavigationPage.EXTENSIONS_CATALOG, parameters: { searchTerm } });
  }

  registerRoute(route: NavigationRoute): Disposable {
    const { routeId } = route;
    // Throws before anything changes, so the earlier route of that id stays as it was.
    if (this.hasRoute(routeId)) throw new Error(`routeId ${routeId} is already registered.`);
    // The message carries no routes, so a receiver has to ask for the list again. Routes without a
    // search entry don't alter that list and stay silent.
    const announce = (): void => {
      if (route.searchEntry) this.apiSender.send('navigation-searchable-route-update');
    };
    // The map changes before the announcement, so that whoever asks in response gets the new list.
    // The disposal below keeps the same order.
    this.#routes.set(routeId, route);
    announce();
    return Disposable.create(() => {
      this.#routes.delete(routeId);
      announce();
    });
  }

  hasRoute(routeId: string): boolean {
    return this.#routes.has(routeId);
  }

  getSearchableRoutes(): NavigationSearchEntryInfo[] {
    // The empty array drops a route without a search entry. The command id is left out of the
    // answer.
    return [...this.#routes.values()].flatMap(({ routeId, searchEntry }) =>
      searchEntry ? { routeId, label: searchEntry.label, icon: searchEntry.icon } : [],
    );
  }

  /** Runs the route's command with the arguments, and answers what that answers. */
  async navigateToRoute(routeId: string, ...args: unknown[]): Promise<unknown> {
    const route = this.#routes.get(routeId);
    if (!route) throw new Error(`navigation route ${routeId} does not exists.`);
    const { commandId } = route;
    // Checked at each call, because a route can be registered without its command.
    if (!this.commandRegistry.hasCommand(commandId)) {
      throw new Error(`navigation route ${routeId} registered an unknown command: ${commandId}`);
    }
    return this.commandRegistry.executeCommand(commandId, ...args);
  }

  /** Adds a step of an extension to the page's history. */
  pushHistoryEntry(extensionId: string, { id, label }: Omit<NavigationHistoryEntry, 'extensionId'>): void {
    console.log(`[navigation-history] extension ${extensionId} pushed history entry ${id} (${label})`);
    // Nothing is stored here. The extension id goes along because navigateToHistoryEntry needs it
    // to find the right emitter.
    this.apiSender.send('navigation-history-push', { extensionId, id, label });
  }

  onDidNavigateToHistoryEntry(
    extensionId: string,
    ...subscription: Parameters<Event<{ id: string }>>
  ): Disposable {
    // All listeners of an extension share one emitter. It is made at the first subscription and
    // stays in the map after a listener has gone.
    const emitter = this.#history.get(extensionId) ?? new EventEmitter<{ id: string }>();
    this.#history.set(extensionId, emitter);
    return emitter.event(...subscription);
  }

  /** Lets the extension show a step that it has put into the history. */
  navigateToHistoryEntry(extensionId: string, entryId: string): void {
    const message = `[navigation-history] navigated to history entry ${entryId} for extension ${extensionId}`;
    const emitter = this.#history.get(extensionId);
    // No emitter means that the extension has not subscribed. That is logged and not thrown.
    if (!emitter) {
      console.warn(`${message} but no listener is registered`);
      return;
    }
    console.log(message);
    emitter.fire({ id: entryId });
  }

  /**
   * The check comes first, so a missing container leaves the page where it is. It holds for that
   * moment only: the container can still vanish before the page shows it.
   */
  async #openContainer(page: ContainerPage, id: string): Promise<void> {
    mustExist(await this.engineResources.containerExist(id), `Container with id ${id}`);
    this.navigateTo({ page, parameters: { id } });
  }

  async #openImage(
    page: ImagePage,
    parameters: { id: string; engineId: string; tag: string },
  ): Promise<void> {
    const { id, engineId, tag } = parameters;
    const exists = await this.engineResources.imageExist(id, engineId, tag);
    mustExist(exists, `Image with id ${id}, engine id ${engineId} and tag ${tag}`);
    this.navigateTo({ page, parameters });
  }
}

/**
 * Takes undefined for the lookups through optional services. The text becomes, for example,
 * "Container with id x cannot be found."
 */
function mustExist(exists: boolean | undefined, what: string): void {
  if (!exists) throw new Error(`${what} cannot be found.`);
}
