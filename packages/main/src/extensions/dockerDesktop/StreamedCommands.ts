/*
 * Runs commands for extension pages and sends their output back while they run, instead of in one
 * answer at the end. A message is checked, handed to the adapter, and answered with events under
 * the stream id that it brought, with the exit code in the event that closes the stream. Each run
 * is kept under that id while it lasts, so that an abort, which comes as a request of its own, can
 * find it.
 */
import { COMMAND_STREAM_REPLIES } from '@velkor-desktop/core-api/bridge/dockerDesktopPage';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { Page } from '@velkor-desktop/shell/Page';
import { z } from 'zod';
import type { DockerPluginAdapter } from './DockerPluginAdapter.ts';

/**
 * The order matters: extension id, launcher, command, stream id, options, arguments. The stream id
 * has to stay at index 3, where replies read it.
 */
const MessageSchema = z.tuple([
  z.string(),
  z.enum(['velkor', 'VM_SERVICE']).nullish(),
  z.string(),
  z.string(),
  z.object({
    splitOutputLines: z.boolean().optional(),
    env: z.record(z.string(), z.string()).optional(),
    cwd: z.string().optional(),
  }),
  z.array(z.string()),
]);

/** These only show what goes on, and end with the page that shows it. Others may be doing something, and go on. */
const WATCHING_COMMANDS = ['events', 'logs', 'stats'];

/** The commands whose output pages of Docker Desktop extensions get while they run. */
export class StreamedCommands {
  readonly #running = new Map<string, AbortController>();

  constructor(private readonly adapter: Pick<DockerPluginAdapter, 'run'>) {}

  async handleExecWithOptions(page: Page, message: unknown[]): Promise<void> {
    const reply = (event: keyof typeof COMMAND_STREAM_REPLIES, value: unknown): void => {
      // The id is read from the unchecked message, so that a malformed one is answered too.
      if (!page.isDestroyed()) page.send(COMMAND_STREAM_REPLIES[event], message[3], value);
    };
    const { data, error } = MessageSchema.safeParse(message);
    if (!data) {
      reply('error', `Unable to run a command that is malformed:\n${z.prettifyError(error)}`);
      reply('close', 1);
      return;
    }
    const [extensionId, launcher, command, streamId, { splitOutputLines, ...options }, args] = data;
    const abort = new AbortController();
    this.#running.set(streamId, abort);
    // Only the command and its first argument count: `compose` with `logs -f` is watching, `run`
    // with `x logs` is not.
    const isWatching =
      launcher === 'velkor' && [command, ...args.slice(0, 1)].some(word => WATCHING_COMMANDS.includes(word));
    const onDestroyed = (): void => void (isWatching && abort.abort());
    page.on('destroyed', onDestroyed);

    const lines = new Lines(line => reply('stdout', line));
    // Stays 1 when the run throws, so that the page still gets a failing exit code.
    let code = 1;
    try {
      const listener = {
        onStdout: (text: string) => (splitOutputLines ? lines.write(text) : reply('stdout', text)),
        onStderr: (text: string) => reply('stderr', text),
        onFailure: (reason: string) => reply('error', reason),
      };
      code = await this.adapter.run(
        { ...options, extensionId, launcher: launcher ?? undefined, command, args },
        listener,
        abort.signal,
      );
    } catch (error: unknown) {
      reply('error', messageOf(error));
    }
    // Has to come before the close event, or a last line without a line break would be lost.
    lines.end();
    reply('close', code);
    this.#running.delete(streamId);
    page.removeListener('destroyed', onDestroyed);
  }

  abort(streamId: string): void {
    this.#running.get(streamId)?.abort();
  }
}

/** Hands text on line by line. */
class Lines {
  #rest = '';

  constructor(private readonly onLine: (line: string) => void) {}

  write(text: string): void {
    const lines = (this.#rest + text).split('\n');
    // The part after the last line break waits for more: `a\nb` and then `c\n` hand on `a` and
    // `bc`.
    this.#rest = lines.pop() ?? '';
    for (const line of lines) this.onLine(line);
  }

  /** The last line may lack its end. */
  end(): void {
    if (this.#rest) this.onLine(this.#rest);
  }
}
