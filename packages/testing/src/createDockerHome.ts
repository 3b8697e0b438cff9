import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { createTemporaryFolder } from './createTemporaryFolder.ts';
import type { DockerEngine } from './DockerEngine.ts';

/** The home folder of a user whose `docker` command speaks to the engine. */
export async function createDockerHome({ socketPath }: DockerEngine): Promise<string> {
  const HOME = await createTemporaryFolder();
  const docker = (...args: string[]) =>
    promisify(execFile)('docker', ['context', ...args], { env: { ...process.env, HOME } });
  await docker('create', 'test', '--docker', `host=unix://${socketPath}`);
  await docker('use', 'test');
  return HOME;
}
