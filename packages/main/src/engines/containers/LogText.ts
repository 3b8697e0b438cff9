import { StringDecoder } from 'node:string_decoder';
import { OutputFrames, type OutputKind } from './OutputFrames.ts';

/** Without the letter for UTC, texts of more and fewer digits have the order of their times. */
const TIME = /^(\d{4}-\d\d-\d\dT[^\sZ]+)Z? /;
/** The highest of the numbers with which frames begin, and no text does. */
const LAST_OUTPUT = 2;
/** What is longer comes in parts: a program that never ends its line must not fill the memory. */
const LONGEST_LINE = 64 * 1024;
/** Engines keep a longer line in parts. */
const LONGEST_PART = 16 * 1024;
/** Engines write a time before each part of a very long line, and behind what was left without an end. */
const PART = /(?=\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{9}Z )/;
const TIME_LENGTH = 31;
/** What can be the start of such a time, which goes on in the next piece. */
const START_OF_TIME = /[-\d:.TZ]{0,30}$/;

/** What has come of one of a program's outputs. */
interface LogOutput {
  readonly decoder: StringDecoder;
  /** The start of a line that goes on in the next piece, with its time. */
  rest: string;
  /** What earlier frames have of that line, each with its time. */
  frames: string[];
  /** Whether the start of a very long line has been handed over. */
  isInLine: boolean;
  /** The time before the current line, and the blank behind it. */
  mark: string;
  isNew: boolean;
}

interface LogTextOptions {
  /** The time of a line that is known, like all before it. */
  after?: string | undefined;
  /** Leaves its time before each line. */
  keepsTimes?: boolean | undefined;
  /** The log is of one run only, so that each of its lines but the last has an end. */
  isOneRun?: boolean | undefined;
  /** Ends the last line of what writes the log, also when that didn't. */
  endsLines?: boolean | undefined;
}

/**
 * Makes text of a log that has the time before each line, and knows by these times how far it was read: when it is read again from
 * there on, only what is new comes out.
 */
export class LogText {
  /** The newest time, and how many lines had it: some engines tell only seconds. */
  #last = { mark: '', time: '', lines: 0 };
  /** The same of what was read before. */
  #known = this.#last;
  #remark = '';
  #isFramed: boolean | undefined;
  #frames = this.#createFrames();
  #outputs = createOutputs();
  #text: string[] = [];

  constructor(private readonly options: LogTextOptions = {}) {
    const { after: mark } = options;
    if (mark) this.#last = { mark, time: mark.replace('Z', ''), lines: Number.POSITIVE_INFINITY };
    this.#known = { ...this.#last };
  }

  /** The time of the last line; nothing before the first. */
  get last(): string | undefined {
    return this.#last.mark.trim() || undefined;
  }

  /** What follows begins at the last line's time, or somewhat earlier. */
  restart(): void {
    for (const { isInLine, isNew } of Object.values(this.#outputs))
      if (isInLine && isNew) this.#text.push('\n');
    this.#known = { ...this.#last };
    this.#isFramed = undefined;
    this.#frames = this.#createFrames();
    this.#outputs = createOutputs();
  }

  take(chunk: Buffer): string {
    this.#isFramed ??= (chunk[0] ?? 0) <= LAST_OUTPUT;
    if (this.#isFramed) this.#frames.write(chunk);
    else this.#add('stdout', chunk);
    return this.#handOver();
  }

  /** What is left once the log has come to its end. */
  end(): string {
    for (const output of Object.values(this.#outputs)) {
      const rest = output.rest + output.decoder.end();
      const end = this.options.endsLines && (rest || output.isInLine) ? '\n' : '';
      if (rest || end) this.#addLine(output, rest + end);
      output.rest = '';
    }
    return this.#handOver();
  }

  #createFrames(): OutputFrames {
    return new OutputFrames((kind, content, isStart) => this.#add(kind, content, isStart));
  }

  #handOver(): string {
    const text = this.#text.join('');
    this.#text = [];
    return text;
  }

  #add(kind: OutputKind, content: Buffer, isFrame = false): void {
    const output = this.#outputs[kind];
    if (isFrame && (output.rest || output.isInLine)) {
      output.frames.push(output.rest + output.decoder.end());
      output.rest = '';
    }
    const text = output.rest + output.decoder.write(content);
    let start = 0;
    for (let end = text.indexOf('\n') + 1; end > 0; end = text.indexOf('\n', start) + 1) {
      this.#addLine(output, text.slice(start, end), text.slice(end));
      start = end;
    }
    output.rest = text.slice(start);
    const length = output.frames.reduce((sum, frame) => sum + frame.length, output.rest.length);
    if (length < LONGEST_LINE) return;
    const [next = ''] = START_OF_TIME.exec(output.rest.slice(-TIME_LENGTH)) ?? [];
    this.#addLine(output, output.rest.slice(0, output.rest.length - next.length));
    // Then a frame has just begun, and its time isn't whole yet.
    if (next === output.rest) output.frames.push('');
    output.rest = next;
  }

  /** Takes a whole line, or the next part of a very long one. */
  #addLine(output: LogOutput, line: string, following = ''): void {
    for (const [index, part] of this.#split(output, line).entries()) {
      const [mark = '', time = ''] = TIME.exec(part) ?? [];
      const isFirst = !output.isInLine;
      const isEngines =
        isFirst || (this.#isFramed ? index > 0 : mark >= output.mark && mark <= timeOf(following));
      const text = isEngines ? part.slice(mark.length) : part;
      if (isFirst || (isEngines && mark && mark !== output.mark)) {
        if (!isFirst && output.isNew) this.#text.push('\n');
        output.mark = mark;
        output.isNew = mark ? this.#isNew(mark, time) : this.#isNewRemark(part);
        if (output.isNew && this.options.keepsTimes) this.#text.push(mark);
      }
      if (output.isNew) this.#text.push(text);
      output.isInLine = !text.endsWith('\n');
    }
  }

  /** Nearly no line has parts. */
  #split({ frames, isInLine }: LogOutput, line: string): string[] {
    if (this.#isFramed) return frames.length > 0 ? [...frames.splice(0), line] : [line];
    const canHaveParts = !this.options.isOneRun || isInLine || line.length > LONGEST_PART;
    return canHaveParts && line.includes('Z ', TIME_LENGTH) ? line.split(PART) : [line];
  }

  #isNew(mark: string, time: string): boolean {
    if (time < this.#known.time) return false;
    if (time === this.#known.time && this.#known.lines-- > 0) return false;
    if (time === this.#last.time) this.#last.lines++;
    else if (time > this.#last.time) this.#last = { mark, time, lines: 1 };
    return true;
  }

  /** It is from the pod's machine, which says why it can't go on, and says so each time it is asked. */
  #isNewRemark(line: string): boolean {
    if (line === '\n' || line === this.#remark) return false;
    this.#remark = line;
    return true;
  }
}

/** A program's own times within its line are mostly past, or later than the following line. */
function timeOf(line: string): string {
  return TIME.exec(line)?.[0] ?? new Date().toISOString();
}

function createOutputs(): Record<OutputKind, LogOutput> {
  const create = (): LogOutput => ({
    decoder: new StringDecoder('utf-8'),
    rest: '',
    frames: [],
    isInLine: false,
    mark: '',
    isNew: false,
  });
  return { stdout: create(), stderr: create() };
}
