import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { VelkorEngine } from '../VelkorEngine.ts';
import { readState } from './ProgramState.ts';

/** Makes this process the engine behind the socket, until it is told to end or the tests have. */
export async function serveEngine(folder: string, name: string, socketPath: string): Promise<void> {
  const { dockerSocket, owner, version } = readState(folder);
  mkdirSync(dirname(socketPath), { recursive: true });
  rmSync(socketPath, { force: true });
  writeFileSync(join(folder, 'processes', name), String(process.pid));
  const engine = await VelkorEngine.start({ socketPath: dockerSocket }, socketPath);
  engine.version = version;
  setInterval(() => {
    try {
      process.kill(owner, 0);
    } catch {
      process.exit();
    }
  }, 1000);
}
