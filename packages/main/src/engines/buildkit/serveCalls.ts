import { type Duplex, pipeline, type Readable } from 'node:stream';
import { messageOf } from '@velkor-desktop/core-api/messageOf';

/**
 * Answers the messages of one call with others. It gets those together that have come together, and can ask for the values of a
 * header.
 */
export type CallHandler = (
  messages: AsyncIterable<readonly Buffer[]>,
  valuesOf: (header: string) => string[],
) => AsyncIterable<Uint8Array>;

const DONE = 0;
const NOT_IMPLEMENTED = 12;
/** What stands before each message: whether it is compressed, and its length. */
const HEAD_SIZE = 5;

/** Serves gRPC calls on a connection, at whose other end the caller is. A failure ends the connection, which then has it. */
export async function serveCalls(
  connection: Duplex,
  handlers: Readonly<Record<string, CallHandler>>,
): Promise<void> {
  // Slow to load: the first screen would wait for it.
  const { createServer } = await import('node:http2');
  const server = createServer();
  server.on('stream', (stream, headers, _flags, rawHeaders) => {
    const handler = handlers[headers[':path'] ?? ''];
    stream.respond({ ':status': 200, 'content-type': 'application/grpc' }, { waitForTrailers: true });
    stream.on('wantTrailers', () => stream.sendTrailers({ 'grpc-status': handler ? DONE : NOT_IMPLEMENTED }));
    // Names and values take turns. Joined, as the other headers are, values with commas couldn't be told apart.
    const valuesOf = (header: string): string[] =>
      rawHeaders.filter((_, index) => index % 2 === 1 && rawHeaders[index - 1] === header);
    const answer = async function* (): AsyncGenerator<Uint8Array> {
      try {
        for await (const message of handler?.(readMessages(stream), valuesOf) ?? []) yield frame(message);
      } catch (error: unknown) {
        // Otherwise the caller didn't want the rest.
        if (!stream.destroyed) connection.destroy(new Error(messageOf(error), { cause: error }));
      }
    };
    pipeline(answer, stream, () => {});
  });
  server.emit('connection', connection);
}

/** A message as it goes over a stream. */
export function frame(message: Uint8Array): Uint8Array {
  const head = Buffer.alloc(HEAD_SIZE);
  head.writeUInt32BE(message.length, 1);
  return Buffer.concat([head, message]);
}

/** The messages of a stream, those together that have come together. */
export async function* readMessages(stream: Readable): AsyncGenerator<Buffer[]> {
  let waiting = Buffer.alloc(0);
  // Who has heard enough may still have to answer.
  for await (const chunk of stream.iterator({ destroyOnReturn: false })) {
    waiting = Buffer.concat([waiting, chunk]);
    const messages: Buffer[] = [];
    while (waiting.length >= HEAD_SIZE) {
      const end = HEAD_SIZE + waiting.readUInt32BE(1);
      if (waiting.length < end) break;
      messages.push(waiting.subarray(HEAD_SIZE, end));
      waiting = waiting.subarray(end);
    }
    if (messages.length > 0) yield messages;
  }
}
