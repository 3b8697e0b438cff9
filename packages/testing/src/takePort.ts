import { randomInt } from 'node:crypto';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer } from 'node:net';

/** The application looks for some of the lower ones, and the system hands out higher ones. */
const [FIRST, END] = [11_000, 30_000];
const COUNT = 10;

/**
 * Answers a port for what listens only later, or not all the time. That and the nine after it are this process's own until it
 * ends: the same port of UDP tells the tests beside it, also those of another run.
 */
export async function takePort(): Promise<number> {
  const port = COUNT * randomInt(FIRST / COUNT, END / COUNT);
  const mark = createSocket('udp4').unref();
  const trial = createServer();
  try {
    await once(mark.bind(port, '127.0.0.1'), 'listening');
    await once(trial.listen(port), 'listening');
  } catch (error: unknown) {
    if (!String(error).includes('EADDRINUSE')) throw error;
    return takePort();
  }
  trial.close();
  await once(trial, 'close');
  return port;
}
