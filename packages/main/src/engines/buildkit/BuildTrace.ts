import { StringDecoder } from 'node:string_decoder';
import type { ImageBuildProgress } from '@velkor-desktop/core-api/image-progress';
import { readFields, readMessage } from './protocolBuffers.ts';

/** What an engine reports of a build. BuildKit tells of its steps in a form of its own. */
export interface EngineBuildReport extends Omit<ImageBuildProgress, 'aux'> {
  aux?: ImageBuildProgress['aux'] | string;
}

/** What the parts of a trace are about. */
const Part = { step: 1, progress: 2, output: 3, warning: 4 };

interface Step {
  name: string;
  /** A piece of output may end within a letter. */
  decoder: StringDecoder;
}

/** Tells in words what BuildKit reports. Its steps run side by side, so each output stands below the name of its own. */
export class BuildTrace {
  readonly warnings: string[] = [];
  readonly #steps = new Map<string, Step>();
  readonly #told = new Set<string>();
  #current: string | undefined;
  #isWithinLine = false;

  read({ aux, ...report }: EngineBuildReport): ImageBuildProgress {
    if (typeof aux !== 'string') return aux ? { ...report, aux } : report;
    const texts = [...readFields(Buffer.from(aux, 'base64'))].map(([part, content]) =>
      typeof content === 'number' ? '' : this.#tell(part, readMessage(content)),
    );
    return { stream: texts.join('') };
  }

  #tell(part: number, fields: ReturnType<typeof readMessage>): string {
    const textOf = (field: number): string => fields.get(field)?.toString() ?? '';
    switch (part) {
      case Part.step: {
        const [id, name, isCached, hasStarted] = [textOf(1), textOf(3), fields.has(4), fields.has(5)];
        if (!this.#steps.has(id)) {
          this.#steps.set(id, { name, decoder: new StringDecoder() });
        }
        return hasStarted ? this.#tellOnce(id, isCached ? 'Taken from the cache\n' : '') : '';
      }
      case Part.progress:
        return fields.has(8) ? this.#tellOnce(textOf(2), `${textOf(1)} done\n`) : '';
      case Part.output: {
        const id = textOf(1);
        const output = fields.get(4);
        const text = Buffer.isBuffer(output) ? this.#steps.get(id)?.decoder.write(output) : undefined;
        return this.#tellOf(id, text ?? '');
      }
      case Part.warning:
        this.warnings.push(textOf(3));
        return `Warning: ${textOf(3)}\n`;
      default:
        return '';
    }
  }

  /** The engine repeats what it knows of a step. */
  #tellOnce(id: string, text: string): string {
    const key = `${id} ${text}`;
    if (this.#told.has(key)) return '';
    this.#told.add(key);
    return this.#tellOf(id, text);
  }

  #tellOf(id: string, text: string): string {
    const name = this.#steps.get(id)?.name ?? '';
    // What the builder does for itself.
    if (name.startsWith('[internal]')) return '';
    const lineEnd = this.#isWithinLine ? '\n' : '';
    const heading = id === this.#current ? '' : `${lineEnd}${name}\n`;
    this.#current = id;
    if (text || heading) this.#isWithinLine = text !== '' && !text.endsWith('\n');
    return heading + text;
  }
}
