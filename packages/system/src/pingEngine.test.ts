/*
 * Runs `pingEngine` against servers whose answer never becomes complete, and expects a rejection
 * instead of a hang or a false answer.
 */
import type { RequestListener } from 'node:http';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { expect, test } from 'vitest';
import { pingEngine } from './pingEngine.ts';

/**
 * Once 'O' is sent, the status 200 has arrived too, so it takes reading the body to its end to
 * find the last two out.
 */
const engines: Record<string, RequestListener> = {
  'answers nothing': () => {},
  'never ends its answer': (_request, response) => response.write('O'),
  'breaks off': (_request, response) => response.write('O', () => response.destroy()),
};

test.each(Object.entries(engines))('fails when the engine %s', async (_name, engine) => {
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(socketPath, engine);
  await expect(pingEngine(socketPath, '/_ping', 100)).rejects.toThrow(/abort/);
});
