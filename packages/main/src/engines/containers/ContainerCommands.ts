/*
 * Runs programs in containers through the engine's exec calls. A plain command has no terminal:
 * its stream is split into the two outputs, and its exit code is read after the stream has closed.
 * A shell has one: its output is decoded, passed through the `ShellNumber` and batched for the
 * listener, while the caller gets functions to write, resize and end. The number found on the way
 * is what later allows the shell to be hung up.
 */
import type { Duplex } from 'node:stream';
import { StringDecoder } from 'node:string_decoder';
import { setTimeout as sleep } from 'node:timers/promises';
import type { RunOptions } from '@velkor-desktop/api';
import type Dockerode from 'dockerode';
import { BatchedText } from '../../async/BatchedText.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { TerminalProcess } from '../../terminals/KeptTerminal.ts';
import { ShellNumber } from '../../terminals/ShellNumber.ts';
import { hangUpCommand, shellCommand } from '../../terminals/shellCommand.ts';
import type { TerminalListener } from '../../terminals/TerminalListener.ts';
import { DETACH_KEYS } from '../client/detachKeys.ts';
import type { EngineConnections } from '../connections/EngineConnections.ts';
import { withoutEngineText } from '../trackOperation.ts';
import { OutputFrames } from './OutputFrames.ts';

const CHECK_INTERVAL = 1000;
/** How long output may still be on its way when the command has ended. */
const LAST_OUTPUT_TIMEOUT = 100;
/**
 * Twenty attempts with 19 pauses of 50 ms between them give the program about a second to start.
 */
const RESIZE_ATTEMPTS = 20;
const RESIZE_INTERVAL = 50;

interface CommandOutput {
  onStdout(data: Buffer): void;
  onStderr(data: Buffer): void;
}

/** Runs programs inside containers. */
export class ContainerCommands {
  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
  ) {}

  /** Ends when the command does, with its exit code. */
  async execInContainer(
    engineId: string,
    id: string,
    command: string[],
    { onStdout, onStderr }: CommandOutput,
    abortSignal?: AbortSignal,
    { env = {}, cwd }: Pick<RunOptions, 'env' | 'cwd'> = {},
  ): Promise<number> {
    const exec = await this.connections.getMatchingContainer(engineId, id).exec({
      AttachStdin: false,
      AttachStdout: true,
      AttachStderr: true,
      Tty: false,
      Cmd: command,
      Env: Object.entries(env).map(([name, value]) => `${name}=${value}`),
      WorkingDir: cwd,
    });
    const stream = await exec.start({ hijack: true, stdin: false, abortSignal });
    // Without a terminal, the engine sends both outputs over one stream, in frames that name their
    // kind. A chunk can end in the middle of a frame, so one reader serves the whole stream.
    const frames = new OutputFrames((kind, data) => (kind === 'stdout' ? onStdout(data) : onStderr(data)));
    stream.on('data', (chunk: Buffer) => frames.write(chunk));

    // A process that the command has left behind can hold the stream open.
    const check = setInterval(async () => {
      try {
        // Destroying the stream makes it emit `close`, which ends the wait below even if a
        // leftover process still holds the other end.
        if (!(await exec.inspect()).Running) setTimeout(() => stream.destroy(), LAST_OUTPUT_TIMEOUT);
      } catch (error: unknown) {
        // A failed check is only logged, and the next one comes a second later.
        console.error('error in check', error);
      }
    }, CHECK_INTERVAL);
    // Waits for `close` and not for `end`, which a destroyed stream needn't emit. The timer is
    // cleared after a stream error as well, or it would go on asking the engine.
    await closed(stream).finally(() => clearInterval(check));
    return (await exec.inspect()).ExitCode ?? 0;
  }

  /** Opens a terminal in a shell of its own. */
  async shellInContainer(
    engineId: string,
    id: string,
    { onData, onError, onEnd }: TerminalListener,
  ): Promise<TerminalProcess> {
    try {
      const container = this.connections.getMatchingContainer(engineId, id);
      const exec = await container.exec({
        AttachStdin: true,
        AttachStdout: true,
        AttachStderr: true,
        Tty: true,
        DetachKeys: DETACH_KEYS,
        Cmd: shellCommand,
      });
      const stream = await exec.start({ hijack: true, stdin: true, Tty: true });
      const text = new BatchedText(stream, { onData, onEnd });
      // Holds back the bytes of an unfinished character: when the three bytes of `€` arrive in two
      // chunks, they still come out as one character.
      const decoder = new StringDecoder('utf-8');
      const number = new ShellNumber();
      stream.on('data', (chunk: Buffer) => text.write(number.take(decoder.write(chunk))));
      stream.on('error', error => onError(String(error)));
      stream.on('close', () => text.end());
      return {
        write: data => void stream.write(data),
        resize: createResize(exec, stream),
        end: async () => {
          // There is nothing to hang up once the stream is gone, and no way to do it before the
          // shell's number has been seen.
          if (!stream.destroyed && number.value) await hangUp(container, number.value);
        },
      };
    } catch (error: unknown) {
      this.telemetry.track('shellInContainer.error', { error: withoutEngineText(error) });
      throw error;
    }
  }
}

/** A shell outlives its terminal's connection, and engines have no way to end what they have started in a container. */
async function hangUp(container: Dockerode.Container, processId: string): Promise<void> {
  // Needs an exec of its own in the same container; detached, it starts without a stream to read.
  const exec = await container.exec({ Cmd: hangUpCommand(processId) });
  await exec.start({ Detach: true });
}

/**
 * The error listener stays after the promise has settled, so a late stream error doesn't go
 * unhandled.
 */
function closed(stream: Duplex): Promise<void> {
  return new Promise((resolve, reject) => {
    stream.on('error', reject);
    stream.on('close', resolve);
  });
}

/** An engine opens the terminal before the program in it has started, and refuses a size until then. */
function createResize(exec: Dockerode.Exec, stream: Duplex): TerminalProcess['resize'] {
  // Numbers the calls so that only the newest size is still tried. If call 1 is pausing when call
  // 2 comes, it wakes, finds `last` at 2 and ends, and can't put its old size over the new one.
  let last = 0;
  return async (w, h) => {
    const current = ++last;
    for (let attempt = 1; current === last && !stream.destroyed; attempt++) {
      try {
        await exec.resize({ w, h });
        return;
      } catch (error: unknown) {
        // Giving up is logged and not thrown, so the terminal goes on with the size it has.
        if (attempt === RESIZE_ATTEMPTS) {
          console.warn('Unable to resize a terminal', error);
          return;
        }
        await sleep(RESIZE_INTERVAL);
      }
    }
  };
}
