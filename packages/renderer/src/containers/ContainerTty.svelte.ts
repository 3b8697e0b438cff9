import { LEAVE_FULL_SCREEN } from '@velkor-desktop/core-api/terminal';
import type { ShellTerminal } from '../terminal/ShellKeeper.ts';
import { TypedText } from '../terminal/TypedText.ts';

/** One that ends sooner isn't attached again at once. */
const SHORTEST_LIFE = 1000;

/** Leads a terminal to the process of a container, for as long as that runs. */
export class ContainerTty {
  hasStopped = $state(false);
  /** How the last process ended is on the screen. */
  showsEnd = $state(false);
  /** What the process has written is on the screen. */
  #hasOutput = false;
  readonly #typed: TypedText;
  #end: (() => void) | undefined;
  #attachId: number | undefined;

  constructor(
    private readonly container: { engineId: string; id: string },
    private readonly terminal: Pick<ShellTerminal, 'write' | 'onData'>,
  ) {
    this.#typed = new TypedText(terminal);
  }

  /** Does nothing while it is attached. */
  async attach(): Promise<void> {
    if (this.#end) return;
    const { engineId, id } = this.container;
    const opened = Date.now();
    const end = (): void => {
      if (this.#end !== end) return;
      this.#end = undefined;
      this.#typed.leadTo(undefined);
    };
    this.#end = end;
    this.hasStopped = false;
    this.showsEnd = false;
    this.terminal.write(LEAVE_FULL_SCREEN);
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
          if (!isAttached()) return;
          this.#hasOutput = true;
          this.terminal.write(data);
        },
        () => {},
        onEnd,
      );
      if (!isAttached()) {
        this.#detach(attachId);
        return;
      }
      this.#attachId = attachId;
      this.#typed.leadTo(data => {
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

  /** For a container that doesn't run: shows how its process ended, and what that wrote if it was too quick to be seen. */
  async showEnd(): Promise<void> {
    const { engineId, id } = this.container;
    try {
      const end = await window.readTerminalEnd(engineId, id);
      if (!end || this.showsEnd) return;
      if (!this.#hasOutput) this.terminal.write(end.output);
      this.#hasOutput = false;
      this.terminal.write(`${LEAVE_FULL_SCREEN}\r\nEnded with exit code ${end.exitCode}\r\n`);
      this.showsEnd = true;
    } catch (error: unknown) {
      console.error(`Error reading how container ${id} ended`, error);
    }
  }

  dispose(): void {
    this.#end?.();
    this.#typed.dispose();
    if (this.#attachId !== undefined) this.#detach(this.#attachId);
  }

  #detach(attachId: number): void {
    window
      .attachContainerDetach(attachId)
      .catch((error: unknown) => console.error(`Error detaching from container ${this.container.id}`, error));
  }
}
