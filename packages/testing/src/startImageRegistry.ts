import { existsSync } from 'node:fs';
import type { DockerEngine } from './DockerEngine.ts';

/** The user `reader` with the password `secret`. */
const READER = 'reader:$2b$04$abcdefghijklmnopqrstuu2r9OfJnfCsdneAXAGHnS4UpFFP8WIrW';

const configure = (port: number, auth?: object): string =>
  JSON.stringify({
    version: '0.1',
    storage: { filesystem: { rootdirectory: '/images' } },
    http: { addr: `127.0.0.1:${port}` },
    auth,
  });

const SERVE = `
echo '${READER}' > readers
echo '${configure(5000)}' > open.yml
echo '${configure(5001, { htpasswd: { realm: 'tests', path: '/readers' } })}' > closed.yml
docker-registry serve closed.yml & exec docker-registry serve open.yml`;

const UNTIL_READY = `
for port in 5000 5001; do until wget -q -O /dev/null http://127.0.0.1:$port/; do sleep 0.05; done; done 2>/dev/null`;

/**
 * Starts a real image registry, which only the engine reaches and which ends with it. It has the image `app`, which the
 * engine hasn't: at `localhost:5000` for everybody, at `localhost:5001` for the user `reader` with the password `secret`.
 */
export async function startImageRegistry(engine: DockerEngine): Promise<void> {
  // The engine would make folders that this machine hasn't.
  const libraries = ['/lib', '/lib64']
    .filter(folder => existsSync(folder))
    .map(folder => `${folder}:${folder}`);
  const programs = ['/usr/bin/docker-registry:/bin/docker-registry', ...libraries];
  const id = await engine.docker(
    ...['run', '--detach', '--network=host', ...programs.map(path => `--volume=${path}:ro`)],
    ...['busybox', 'sh', '-c', SERVE],
  );
  await engine.docker('exec', id, 'timeout', '10', 'sh', '-c', UNTIL_READY);
  const image = 'localhost:5000/app';
  await engine.docker('commit', id, image);
  await engine.docker('push', image);
  await engine.docker('rmi', image);
}
