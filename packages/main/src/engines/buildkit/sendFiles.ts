import { constants } from 'node:fs';
import { mapAhead } from '../../async/mapAhead.ts';
import { readMessage, writeMessage } from './protocolBuffers.ts';

/** A file as a builder wants to know it. */
export interface SentFile {
  path: string;
  /** As the system has it, with the bits for the type. */
  mode: number;
  size: number;
  /** In nanoseconds since the Unix epoch. */
  modified: bigint;
  /** Where a symbolic link leads. */
  target?: string;
  read(): Promise<Iterable<Uint8Array> | AsyncIterable<Uint8Array>>;
}

/** What the messages are about. */
const Packet = { file: 0, request: 1, data: 2, end: 3, error: 4 };

/** Names all files to a builder, and then sends it the content of those that it asks for: it may know the others. */
export async function* sendFiles(
  files: AsyncIterable<SentFile>,
  requests: AsyncIterable<readonly Buffer[]>,
): AsyncGenerator<Uint8Array> {
  const sent: SentFile[] = [];
  for await (const file of files) {
    sent.push(file);
    yield writeMessage({ 1: Packet.file, 2: describe(file) });
  }
  yield writeMessage({ 1: Packet.file });

  for await (const messages of requests) {
    const wanted: number[] = [];
    for (const message of messages) {
      const fields = readMessage(message);
      const type = fields.get(1) ?? Packet.file;
      if (type === Packet.error) throw new Error(String(fields.get(4)));
      // All has come.
      if (type === Packet.end) {
        yield writeMessage({ 1: Packet.end });
        return;
      }
      wanted.push(Number(fields.get(3) ?? 0));
    }
    const read = async (id: number) => ({ id, pieces: (await sent[id]?.read()) ?? [] });
    for await (const { id, pieces } of mapAhead(wanted, read)) {
      for await (const piece of pieces) {
        // An empty one would be the last.
        if (piece.length > 0) yield writeMessage({ 1: Packet.data, 3: id, 4: piece });
      }
      yield writeMessage({ 1: Packet.data, 3: id });
    }
  }
}

function describe({ path, mode, size, modified, target }: SentFile): Buffer {
  return writeMessage({ 1: path, 2: toGoMode(mode), 5: size, 6: modified, 7: target });
}

/** The bits for what isn't a permission stand elsewhere in Go. */
function toGoMode(mode: number): number {
  const type = mode & constants.S_IFMT;
  let result = mode & 0o777;
  if (type === constants.S_IFDIR) result += 2 ** 31;
  if (type === constants.S_IFLNK) result += 2 ** 27;
  if (mode & 0o4000) result += 2 ** 23;
  if (mode & 0o2000) result += 2 ** 22;
  if (mode & 0o1000) result += 2 ** 20;
  return result;
}
