import { createHash, randomBytes } from 'node:crypto';
import { connect, type Socket } from 'node:net';
import type { BackendAccess } from './BackendFiles.ts';

/**
 * Connects to the service that leads on to an extension's backend. Another program can have its port, also while it runs: its
 * engine may be on another host. So it shows that it knows the key before it gets that, and all that follows.
 */
export async function connectToRelay({ port, key }: BackendAccess): Promise<Socket> {
  const socket = connect(port, '127.0.0.1');
  if (key === undefined) return socket;
  const question = randomBytes(16).toString('hex');
  socket.write(`${question}\n`);
  const answer = createHash('sha256').update(`${question}${key}\n`).digest('hex');
  if (!(await readLine(socket)).startsWith(answer)) {
    socket.destroy();
    throw new Error(
      `Port ${port} doesn't lead to the extension's backend. End the program that has it, or install the extension anew`,
    );
  }
  socket.write(`${key}\n`);
  return socket;
}

/** It is all that the relay says by itself. */
async function readLine(socket: Socket): Promise<string> {
  let line = '';
  for await (const part of socket.iterator({ destroyOnReturn: false })) {
    line += part;
    if (line.endsWith('\n')) break;
  }
  return line;
}
