import { configuration, context, type DisposableLike, window } from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { DockerContextHandler } from './DockerContextHandler.ts';

/**
 * Lets the user choose the Docker CLI's context in the settings. The CLI's own configuration says which one is chosen; the
 * setting's value only carries a choice there.
 */
export class DockerCompatibilitySetup {
  readonly #dockerContextHandler: DockerContextHandler;
  readonly #subscriptions: DisposableLike[] = [];
  #refreshes = 0;
  #publishedRefresh = 0;

  constructor(dockerContextHandler: DockerContextHandler) {
    this.#dockerContextHandler = dockerContextHandler;
  }

  /** Offers the contexts, and follows the user's choices from now on, also when the contexts can't be read. */
  async init(): Promise<void> {
    configuration.onDidChangeConfiguration(
      event => {
        if (event.affectsConfiguration('docker.cli.context')) void this.#applyChoice();
      },
      undefined,
      this.#subscriptions,
    );
    this.#dockerContextHandler.onDidChangeContexts(
      () => this.#followContexts(),
      undefined,
      this.#subscriptions,
    );
    await this.refreshContextList();
  }

  dispose(): void {
    for (const subscription of this.#subscriptions) subscription.dispose();
  }

  protected async refreshContextList(): Promise<void> {
    const refresh = ++this.#refreshes;
    const contexts = await this.#dockerContextHandler.listContexts();
    // A later refresh that was quicker has read the newer state.
    if (refresh < this.#publishedRefresh) return;
    this.#publishedRefresh = refresh;
    const choices = contexts.map(({ name, endpoints, isCurrentContext }) => ({
      label: endpoints.docker.host ? `${name} (${endpoints.docker.host})` : name,
      value: name,
      selected: isCurrentContext,
    }));
    context.setValue('docker.cli.context', choices, 'DockerCompatibility');
  }

  /** Contexts also come and go, and are chosen, by the Docker CLI and with the engines. */
  #followContexts(): void {
    this.refreshContextList().catch((error: unknown) => {
      console.error('Unable to list the contexts of the Docker CLI', error);
    });
  }

  async #applyChoice(): Promise<void> {
    const name = configuration.getConfiguration('docker.cli', 'DockerCompatibility').get<string>('context');
    if (!name) return;
    try {
      await this.#dockerContextHandler.switchContext(name);
    } catch (error: unknown) {
      console.error('error while switching the context', error);
      const problem = `Unable to switch to the Docker context ${name}: ${messageOf(error)}`;
      void window.showErrorMessage(escapeMarkdown(problem));
    }
    // The page shows the choice already, which has to go when the switch has failed.
    this.#followContexts();
  }
}
