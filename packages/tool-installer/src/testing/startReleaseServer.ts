import { onTestFinished } from 'vitest';
import { ReleaseServer } from './ReleaseServer.ts';

/** Is gone when the test is over. */
export async function startReleaseServer(): Promise<ReleaseServer> {
  const server = await ReleaseServer.start();
  onTestFinished(() => server.dispose());
  return server;
}
