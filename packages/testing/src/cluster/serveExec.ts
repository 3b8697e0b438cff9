import type { V1Status } from '@kubernetes/client-node';
import type { WebSocket } from 'ws';
import type { ContainerProcess } from './runInContainer.ts';

/** The first byte of each message says what it belongs to. */
const [INPUT, OUTPUT, ERRORS, STATUS, SIZE, CLOSE] = [0, 1, 2, 3, 4, 255];

/** Joins a process in a container with who asked for it. */
export function serveExec(
  socket: WebSocket,
  { process, hasTerminal, resize }: ContainerProcess,
  end: AbortSignal,
): void {
  const send = (channel: number, content: Buffer): void =>
    socket.send(Buffer.concat([Buffer.from([channel]), content]));
  process.stdout?.on('data', (content: Buffer) => send(OUTPUT, content));
  process.stderr?.on('data', (content: Buffer) => send(ERRORS, content));
  // Who ends while input is still coming breaks that pipe.
  process.stdin?.on('error', () => undefined);
  process.on('close', code => {
    send(STATUS, Buffer.from(JSON.stringify(describeEnd(code))));
    socket.close(1000);
  });
  socket.on('message', (data: Buffer) => {
    const [channel, content] = [data[0], data.subarray(1)];
    if (channel === INPUT) process.stdin?.write(content);
    else if (channel === CLOSE) process.stdin?.end();
    else if (channel === SIZE) {
      // Clients write these names with and without capital letters.
      const { width, height } = JSON.parse(content.toString().toLowerCase());
      resize(width, height).catch((error: unknown) => console.error('Unable to resize the terminal', error));
    }
  });
  // The program goes on, but hears of the end of its input, unless that is a terminal.
  if (!hasTerminal) socket.on('close', () => process.stdin?.end());
  end.addEventListener('abort', () => process.kill('SIGKILL'));
}

function describeEnd(code: number | null): Partial<V1Status> {
  if (code === 0) return { metadata: {}, status: 'Success' };
  return {
    metadata: {},
    status: 'Failure',
    message: `command terminated with non-zero exit code: exit status ${code}`,
    reason: 'NonZeroExitCode',
    details: { causes: [{ reason: 'ExitCode', message: String(code) }] },
  };
}
