import { once } from 'node:events';
import type { Server } from 'node:net';
import { errorCode } from '../errors/errorCode.ts';

/** Which of them `localhost` is differs from system to system, and from program to program. */
const ADDRESSES = ['127.0.0.1', '::1'];

/** Has a server of its own for each address of this machine, where nobody else can reach it. Fails unless the port is free at all. */
export async function listenOnLocalhost<Kind extends Server>(
  port: number,
  createServer: () => Kind,
): Promise<Kind[]> {
  const servers: Kind[] = [];
  for (const address of ADDRESSES) {
    const server = createServer();
    try {
      await once(server.listen(port, address), 'listening');
      servers.push(server);
    } catch (error: unknown) {
      // The machine doesn't speak this version of the internet protocol.
      if (['EADDRNOTAVAIL', 'EAFNOSUPPORT'].includes(errorCode(error) ?? '')) continue;
      for (const listening of servers) listening.close();
      throw error;
    }
  }
  return servers;
}
