/*
 * Registers a fixed set of commands under their ids and takes them back on disposal. Most only
 * pass a message to the page or ask the navigation manager; opening a link also turns a failure
 * into an error that names the link. The disposables from `init` are the only state, and `dispose`
 * relies on them.
 */
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { KubernetesNavigationRequest } from '@velkor-desktop/core-api/navigation-route';
import { inject, injectable, preDestroy } from 'inversify';
import { type CommandCallback, CommandRegistry } from '../commands/CommandRegistry.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { NavigationManager } from '../navigation/NavigationManager.ts';

/** The application's own commands, which the page and extensions run by their ids. */
@injectable()
export class DefaultCommands {
  #registrations: Disposable[] = [];

  constructor(
    @inject(CommandRegistry) private readonly commandRegistry: Pick<CommandRegistry, 'registerCommand'>,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(NavigationManager)
    private readonly navigationManager: Pick<NavigationManager, 'navigateToTroubleshooting'>,
    @inject(ExternalLinks) private readonly externalLinks: Pick<ExternalLinks, 'openExternal'>,
  ) {}

  init(): void {
    const commands: Record<string, CommandCallback> = {
      feedback: () => this.apiSender.send('display-feedback'),
      help: () => this.apiSender.send('toggle-help-menu'),
      troubleshooting: () => this.navigationManager.navigateToTroubleshooting(),
      'kubernetes-navigation': (request: KubernetesNavigationRequest) =>
        this.apiSender.send('kubernetes-navigation', request),
      // Takes anything with a `toString`, so a text and a `URL` object both work, and a missing
      // link stays undefined.
      openExternal: (link?: { toString(): string }) => this.#openExternal(link?.toString()),
    };
    // Replaces the list rather than adding to it, so `init` should run once: after a second run
    // `dispose` would no longer reach the first registrations.
    this.#registrations = Object.entries(commands).map(([id, command]) =>
      this.commandRegistry.registerCommand(id, command),
    );
  }

  async #openExternal(link: string | undefined): Promise<void> {
    if (!link) return;
    try {
      await this.externalLinks.openExternal(link);
    } catch (error: unknown) {
      const message = `Unable to open external link ${link}`;
      console.error(message, error);
      // Thrown again after logging, so that whoever ran the command hears of the failure too, with
      // the original error as its cause.
      throw new Error(message, { cause: error });
    }
  }

  @preDestroy()
  dispose(): void {
    // Emptying the list first makes a second `dispose` do nothing.
    for (const registration of this.#registrations.splice(0)) registration.dispose();
  }
}
