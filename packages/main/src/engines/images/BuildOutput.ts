import type { ImageBuildEventCallback } from '@velkor-desktop/api';
import { BatchedText } from '../../async/BatchedText.ts';

/** Hands a build's output on in few, large messages, and holds the build up while the receiver doesn't take them. */
export class BuildOutput {
  #pause: PromiseWithResolvers<void> | undefined;
  readonly #text: BatchedText;

  constructor(private readonly send: (...event: Parameters<ImageBuildEventCallback>) => Promise<void>) {
    const source = {
      pause: () => {
        this.#pause ??= Promise.withResolvers();
      },
      resume: () => {
        this.#pause?.resolve();
        this.#pause = undefined;
      },
    };
    this.#text = new BatchedText(source, { onData: text => send('stream', text), onEnd: () => {} });
  }

  async tell(...[event, text]: Parameters<ImageBuildEventCallback>): Promise<void> {
    if (event === 'stream') {
      this.#text.write(text);
      await this.#pause?.promise;
    } else {
      await this.#text.end();
      await this.send(event, text);
    }
  }
}
