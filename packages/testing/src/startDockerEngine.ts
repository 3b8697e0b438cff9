import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { DockerEngine } from './DockerEngine.ts';

/** Makes an image of one program, which stands for all the usual commands. */
const IMPORT_IMAGE = `
root=$(mktemp -d) && mkdir "$root/bin" && cp "$(command -v busybox)" "$root/bin/busybox" &&
"$root/bin/busybox" --install "$root/bin" &&
tar -C "$root" --owner=0 --group=0 -c . | docker --host "unix://$1" import - busybox:latest; rm -r "$root"`;

/**
 * Starts a real Docker engine, in half a second, with the image `busybox`. Whoever starts it ends it:
 *
 *     const engine = await startDockerEngine();
 *     afterAll(() => engine.dispose());
 */
export async function startDockerEngine(): Promise<DockerEngine> {
  const engine = await DockerEngine.create();
  try {
    await engine.start();
    await promisify(execFile)('sh', ['-c', IMPORT_IMAGE, 'sh', engine.socketPath]);
  } catch (error: unknown) {
    await engine.dispose();
    throw error;
  }
  return engine;
}
