import { expect, test } from 'vitest';
import { toDockerHost } from './toDockerHost.ts';

test.each([
  ['/var/run/docker.sock', 'unix:///var/run/docker.sock'],
  ['\\\\.\\pipe\\velkor-machine', 'npipe:////./pipe/velkor-machine'],
  // So the contexts of the Docker CLI name it.
  ['//./pipe/docker_engine', 'npipe:////./pipe/docker_engine'],
])('Docker’s programs reach %s under %s', (socketPath, host) => {
  expect(toDockerHost(socketPath)).toBe(host);
});
