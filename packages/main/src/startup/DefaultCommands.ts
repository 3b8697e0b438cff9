/*
 * Registers a fixed table of commands under their ids and forwards each to the service that does
 * the work: messages for the page, navigation, image pulls as tasks, and external links. init
 * fills the registry and keeps what it returns, and dispose takes those registrations back. Since
 * callers run commands by id with arguments nobody has type-checked, the two commands with
 * optional arguments test them first and do nothing when a required one is absent.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { ContainerConnectionRef } from '@velkor-desktop/core-api/engine-info';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { ImagePullProgress } from '@velkor-desktop/core-api/image-progress';
import type { KubernetesNavigationRequest } from '@velkor-desktop/core-api/navigation-route';
import { inject, injectable, preDestroy } from 'inversify';
import { type CommandCallback, CommandRegistry } from '../commands/CommandRegistry.ts';
import { ContainerProviderRegistry } from '../engines/ContainerProviderRegistry.ts';
import type { ImageTransfers } from '../engines/images/ImageTransfers.ts';
import { pullInTask } from '../engines/images/pullInTask.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { NavigationManager } from '../navigation/NavigationManager.ts';
import type { TaskAction } from '../tasks/TaskItem.ts';
import { TaskManager } from '../tasks/TaskManager.ts';

/** The application's own commands, which the page and extensions run by their ids. */
@injectable()
export class DefaultCommands {
  /**
   * Filled by init, which replaces the list; a second init without dispose between them would lose
   * hold of the first registrations.
   */
  #registrations: Disposable[] = [];

  constructor(
    @inject(CommandRegistry) private readonly commandRegistry: Pick<CommandRegistry, 'registerCommand'>,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(NavigationManager)
    private readonly navigationManager: Pick<NavigationManager, 'navigateToTroubleshooting'>,
    @inject(ExternalLinks) private readonly externalLinks: Pick<ExternalLinks, 'openExternal'>,
    @inject(TaskManager) private readonly taskManager: Pick<TaskManager, 'createTask'>,
    @inject(ContainerProviderRegistry)
    private readonly engines: { imageTransfers: Pick<ImageTransfers, 'pullImage'> },
  ) {}

  init(): void {
    const commands: Record<string, CommandCallback> = {
      feedback: () => this.apiSender.send('display-feedback'),
      help: () => this.apiSender.send('toggle-help-menu'),
      troubleshooting: () => this.navigationManager.navigateToTroubleshooting(),
      'kubernetes-navigation': (request: KubernetesNavigationRequest) =>
        this.apiSender.send('kubernetes-navigation', request),
      pullImage: this.#pullImage.bind(this),
      // Takes anything with toString, so a URL object and a plain string both work; a missing link
      // stays undefined.
      openExternal: (link?: { toString(): string }) => this.#openExternal(link?.toString()),
    };
    this.#registrations = Object.entries(commands).map(([id, command]) =>
      this.commandRegistry.registerCommand(id, command),
    );
  }

  /** Callers may give the task an action: what its button says and does. */
  async #pullImage(
    connection?: ContainerConnectionRef,
    imageName?: string,
    onProgress?: (progress: ImagePullProgress) => void,
    platform?: string,
    actionName?: string,
    execute?: TaskAction['execute'],
  ): Promise<void> {
    // An empty image name counts as missing too. The command then resolves without creating a
    // task.
    if (!connection || !imageName || typeof onProgress !== 'function') return;
    // A name without a function, or the reverse, gives a task without an action.
    const action = actionName && typeof execute === 'function' ? { name: actionName, execute } : undefined;
    // The pull is passed as a function so that pullInTask starts it and can record its outcome in
    // the task; a failure still rejects for the caller.
    await pullInTask(this.taskManager, imageName, { action }, () =>
      this.engines.imageTransfers.pullImage(connection, imageName, onProgress, platform),
    );
  }

  async #openExternal(link: string | undefined): Promise<void> {
    if (!link) return;
    try {
      // The await keeps a rejection inside this try; returning the promise instead would skip the
      // catch.
      await this.externalLinks.openExternal(link);
    } catch (error: unknown) {
      const message = `Unable to open external link ${link}`;
      console.error(message, error);
      // The caller learns which link failed from the message, and cause keeps the original error.
      throw new Error(message, { cause: error });
    }
  }

  @preDestroy()
  dispose(): void {
    // splice empties the list while handing over its entries, so a second dispose finds nothing to
    // do.
    for (const registration of this.#registrations.splice(0)) registration.dispose();
  }
}
