import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** The real Docker CLI on a configuration folder. Resolves with what it printed. */
export function createDockerCli(configFolder: string): (...args: string[]) => Promise<string> {
  return async (...args) => {
    // Without variables such as `DOCKER_HOST`, which have precedence over the folder.
    const env = { PATH: process.env.PATH };
    const { stdout } = await promisify(execFile)('docker', ['--config', configFolder, ...args], { env });
    return stdout.trim();
  };
}
