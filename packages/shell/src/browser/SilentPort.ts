import { once } from 'node:events';
import { createServer, type Server } from 'node:net';

/** A local port that takes every connection and never answers. */
export class SilentPort {
  readonly port: number;
  readonly #server: Server;

  private constructor(server: Server, port: number) {
    this.#server = server;
    this.port = port;
  }

  static async open(): Promise<SilentPort> {
    const server = createServer(socket => {
      // Whoever waits may give up at any time.
      socket.on('error', () => {}).unref();
    }).unref();
    await once(server.listen(0, '127.0.0.1'), 'listening');
    const address = server.address();
    if (typeof address !== 'object' || !address) throw new Error('The system gives no local port');
    return new SilentPort(server, address.port);
  }

  close(): void {
    this.#server.close();
  }
}
