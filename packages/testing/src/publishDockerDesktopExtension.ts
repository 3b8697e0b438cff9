import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { DockerEngine } from './DockerEngine.ts';
import { startImageRegistry } from './startImageRegistry.ts';

const IMPORT_SOCAT = `
root=$(mktemp -d) && mkdir "$root/bin" && cp "$(command -v busybox)" "$root/bin/busybox" &&
"$root/bin/busybox" --install "$root/bin" && cp "$(command -v socat)" "$root/bin/socat" &&
cp --parents --dereference $(ldd "$root/bin/socat" | grep -o '/[^ ]*') "$root" &&
tar -C "$root" --owner=0 --group=0 -c . | docker --host "unix://$1" import - alpine/socat:latest; rm -r "$root"`;

/** Gives the engine the image that backends get their sockets from, made of this machine's own `socat`. */
export async function importSocat({ socketPath }: DockerEngine): Promise<void> {
  await promisify(execFile)('sh', ['-c', IMPORT_SOCAT, 'sh', socketPath]);
}

/**
 * Makes the image of a Docker Desktop extension that has everything such an extension can have, and puts it where only the
 * engine can pull it. Answers its name.
 */
export async function publishDockerDesktopExtension(engine: DockerEngine): Promise<string> {
  await importSocat(engine);
  await startImageRegistry(engine);
  const image = 'localhost:5000/acme/tools';
  await engine.docker(
    'build',
    '--quiet',
    '--tag',
    image,
    join(import.meta.dirname, 'dockerDesktopExtension'),
  );
  await engine.docker('push', image);
  await engine.docker('rmi', image);
  return image;
}
