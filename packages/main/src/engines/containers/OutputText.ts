import { StringDecoder } from 'node:string_decoder';
import { OutputFrames, type OutputKind } from './OutputFrames.ts';

/** Makes text of what comes of a log, whose characters and frames can lie in two chunks. */
export class OutputText {
  readonly #decoders = { stdout: new StringDecoder('utf-8'), stderr: new StringDecoder('utf-8') };
  readonly #frames = new OutputFrames((kind, content) => this.#decode(kind, content));

  constructor(
    private readonly isFramed: boolean,
    private readonly onText: (text: string) => void,
  ) {}

  write(chunk: Buffer): void {
    if (this.isFramed) this.#frames.write(chunk);
    else this.#decode('stdout', chunk);
  }

  end(): void {
    for (const decoder of Object.values(this.#decoders)) this.onText(decoder.end());
  }

  #decode(kind: OutputKind, content: Buffer): void {
    this.onText(this.#decoders[kind].write(content));
  }
}
