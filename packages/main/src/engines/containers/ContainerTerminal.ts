import type { Duplex } from 'node:stream';
import { StringDecoder } from 'node:string_decoder';
import { BatchedText, type TextReceiver } from '../../async/BatchedText.ts';

const MAXIMUM_HISTORY = 100;

interface TerminalViewer extends TextReceiver {
  onError(error: string): void;
}

/** The terminal of a container's own process, which one viewer at a time can look at. */
export class ContainerTerminal {
  /** The last pieces of output, for who comes later. */
  readonly #history: string[] = [];
  #viewer: { text: BatchedText; onError: TerminalViewer['onError'] } | undefined;

  constructor(readonly stream: Duplex) {
    const decoder = new StringDecoder('utf-8');
    stream.on('data', (chunk: Buffer) => {
      const text = decoder.write(chunk);
      this.#history.push(text);
      if (this.#history.length > MAXIMUM_HISTORY) this.#history.shift();
      this.#viewer?.text.write(text);
    });
    stream.on('error', error => this.#viewer?.onError(String(error)));
    stream.on('close', () => this.#viewer?.text.end());
  }

  /**
   * Ends the session of the viewer before.
   * @returns ends this one, without telling the viewer
   */
  show(viewer: TerminalViewer): () => void {
    this.#viewer?.text.end();
    const shown = {
      text: new BatchedText(this.stream, viewer),
      onError: (error: string) => viewer.onError(error),
    };
    this.#viewer = shown;
    shown.text.write(this.#history.join(''));
    this.stream.resume();
    return () => {
      if (this.#viewer === shown) this.#viewer = undefined;
    };
  }
}
