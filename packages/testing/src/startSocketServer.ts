import { once } from 'node:events';
import { createServer, type RequestListener } from 'node:http';
import { onTestFinished } from 'vitest';

/** Serves HTTP on a unix socket until the test is over. */
export async function startSocketServer(socketPath: string, listener: RequestListener): Promise<void> {
  const server = createServer(listener).listen(socketPath);
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  await once(server, 'listening');
}
