import { createServer } from 'node:http';
import { join } from 'node:path';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { hashString } from '../../crypto/hashString.ts';
import { createTemporaryFolder } from '../../testing/createTemporaryFolder.ts';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';
import { startDockerEngine } from '../../testing/startDockerEngine.ts';
import { startImageRegistry } from '../../testing/startImageRegistry.ts';

const docker = await startDockerEngine();
afterAll(() => docker.dispose());
await startImageRegistry(docker);

vi.spyOn(console, 'log').mockReturnValue();
const connection = { name: 'docker', endpoint: { socketPath: docker.socketPath } };
const [open, closed] = ['localhost:5000/app', 'localhost:5001/app'];

async function connectDocker(...args: Parameters<typeof createTestContainerRegistry>) {
  const context = await createTestContainerRegistry(...args);
  context.connect('docker', docker.socketPath);
  const exists = (name: string) => context.registry.images.imageExist(name, 'test.docker', `${name}:latest`);
  return { ...context, exists };
}

test('a pull tells of its progress until the image is there; telemetry doesn’t learn its name', async () => {
  const { registry, tracked, exists } = await connectDocker();
  const onProgress = vi.fn();
  await registry.imageTransfers.pullImage(connection, open, onProgress);
  expect(onProgress).toHaveBeenCalledWith(expect.objectContaining({ status: 'Pull complete' }));
  expect(await exists(open)).toBe(true);
  await docker.docker('rmi', open);

  await expect(registry.imageTransfers.pullImage(connection, `${open}:none`, onProgress)).rejects.toThrow(
    'not found',
  );
  expect(tracked.filter(({ name }) => name === 'pullImage')).toEqual([
    { name: 'pullImage', properties: { imageName: hashString(open) } },
    { name: 'pullImage', properties: { imageName: hashString(`${open}:none`), error: 'HTTP code 404' } },
  ]);
});

test('a pull can be aborted while it goes on', async () => {
  const { registry } = await connectDocker();
  const abortController = new AbortController();
  const pull = registry.imageTransfers.pullImage(
    connection,
    open,
    () => abortController.abort(),
    undefined,
    abortController,
  );
  await expect(pull).rejects.toMatchObject({ name: 'AbortError' });
});

test('a registry that isn’t open to all gets the user’s credentials', async () => {
  const { registry } = await connectDocker();
  await expect(registry.imageTransfers.pullImage(connection, closed, () => {})).rejects.toThrow(
    `unable to pull image "${closed}": no basic auth credentials`,
  );
  const reader = { username: 'reader', password: 'secret', serveraddress: 'localhost:5001' };
  const known = await connectDocker({
    getAuthconfigForImage: name => (name === closed ? reader : undefined),
  });
  await known.registry.imageTransfers.pullImage(connection, closed, () => {});
  expect(await known.exists(closed)).toBe(true);
  await docker.docker('rmi', closed);
});

test.each([
  [
    401,
    '',
    'access to image "app" is denied (401 error). Can also be that the registry requires authentication.',
  ],
  [403, '', 'access to image "app" is denied (403 error). Can also be that image does not exist.'],
  [500, '{"message":"Get - x: dial: no route"}', 'unable to pull image "app": no route'],
  [500, '', 'unable to pull image "app" (500 error).'],
  [409, '{"message":"busy"}', '(HTTP code 409) unexpected - busy '],
  [200, '{"status":"Pulling"}{"error":"disk full"}', 'disk full'],
])('an engine that answers %i %s fails the pull', async (status, answer, message) => {
  const engine = createServer(({ url }, response) => {
    if (url?.startsWith('/images/create')) response.writeHead(status).end(answer);
  });
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  engine.listen(socketPath);
  onTestFinished(() => {
    engine.close();
    engine.closeAllConnections();
  });
  const { registry, connect } = await createTestContainerRegistry();
  connect('failing', socketPath);
  const pull = registry.imageTransfers.pullImage(
    { name: 'failing', endpoint: { socketPath } },
    'app',
    () => {},
  );
  await expect(pull).rejects.toMatchObject({ message });
});
