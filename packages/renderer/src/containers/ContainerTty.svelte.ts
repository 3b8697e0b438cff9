import type { ShellTerminal } from '../terminal/ShellKeeper.ts';

/** One that ends sooner isn't attached again at once. */
const SHORTEST_LIFE = 1000;

/** Leads a terminal to the process of a container, for as long as that runs. */
export class ContainerTty {
  hasStopped = $state(false);
  #end: (() => void) | undefined;

  constructor(
    private readonly container: { engineId: string; id: string },
    private readonly terminal: Pick<ShellTerminal, 'write' | 'onData'>,
  ) {}

  /** Does nothing while it is attached. */
  async attach(): Promise<void> {
    if (this.#end) return;
    const { engineId, id } = this.container;
    const opened = Date.now();
    let input: { dispose(): void } | undefined;
    const end = (): void => {
      input?.dispose();
      if (this.#end === end) this.#end = undefined;
    };
    this.#end = end;
    this.hasStopped = false;
    const isAttached = (): boolean => this.#end === end;

    const onEnd = (): void => {
      if (!isAttached()) return;
      end();
      // The container can have been started again before its old process was told to have ended.
      if (Date.now() - opened > SHORTEST_LIFE) this.attach();
      else this.hasStopped = true;
    };
    try {
      const attachId = await window.attachContainer(
        engineId,
        id,
        data => {
          if (isAttached()) this.terminal.write(data);
        },
        () => {},
        onEnd,
      );
      if (!isAttached()) return;
      input = this.terminal.onData(data => {
        window
          .attachContainerSend(attachId, data)
          .catch((error: unknown) => console.error(`Error sending data to container ${id}`, error));
      });
    } catch (error: unknown) {
      console.error(`Error attaching to container ${id}`, error);
      end();
      this.hasStopped = true;
    }
  }

  dispose(): void {
    this.#end?.();
  }
}
