/*
 * Runs pulls, pushes, updates and a deletion through the container registry, mostly against one
 * Docker engine with image registries at ports 5000 and 5001. Where a test needs an exact answer,
 * a small socket server takes the place of the engine. The Docker engine is shared by the tests
 * that use it, so names and images left by one can be seen by the next; that is why several remove
 * what they tagged or pulled. Telemetry and credentials belong to the context that each test
 * creates for itself.
 */
import { join } from 'node:path';
import type { RegistryAuthConfig } from '@velkor-desktop/api';
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { startImageRegistry } from '@velkor-desktop/testing/startImageRegistry';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { afterAll, expect, test, vi } from 'vitest';
import { hashString } from '../../crypto/hashString.ts';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';

/**
 * Started while the file loads, as the registries below and the connections in the tests need its
 * socket path.
 */
const docker = await startDockerEngine();
afterAll(() => docker.dispose());
await startImageRegistry(docker);

vi.spyOn(console, 'log').mockReturnValue();
const connection = { name: 'docker', endpoint: { socketPath: docker.socketPath } };
const reader = { username: 'reader', password: 'secret', serveraddress: 'localhost:5001' };
/**
 * Neither name has a tag, so the engine lists them with `:latest`. The first can be pulled without
 * credentials, the second only with those of `reader`.
 */
const [open, closed] = ['localhost:5000/app', 'localhost:5001/app'];

/**
 * Connecting under the name `docker` gives the engine id `test.docker`, which the tests pass
 * wherever an engine id is asked for. The arguments replace parts of the context, such as the
 * credentials or the update check.
 */
async function connectDocker(...args: Parameters<typeof createTestContainerRegistry>) {
  const context = await createTestContainerRegistry(...args);
  context.connect('docker', docker.socketPath);
  // `imageExist` answers false for any failure of the inspection, so only a true result proves
  // something about the image.
  const exists = (name: string) => context.registry.images.imageExist(name, 'test.docker', `${name}:latest`);
  return { ...context, exists };
}

test('a pull tells of its progress until the image is there; telemetry doesn’t learn its name', async () => {
  const { registry, tracked, exists } = await connectDocker();
  const onProgress = vi.fn();
  await registry.imageTransfers.pullImage(connection, open, onProgress);
  expect(onProgress).toHaveBeenCalledWith(expect.objectContaining({ status: 'Pull complete' }));
  expect(await exists(open)).toBe(true);
  // The next tests share this engine and should not find the image already there.
  await docker.docker('rmi', open);

  await expect(registry.imageTransfers.pullImage(connection, `${open}:none`, onProgress)).rejects.toThrow(
    'not found',
  );
  // Filtered, as `exists` leaves an `imageInspect` entry of its own. The name appears only as a
  // hash, and the error is cut down to its status code, because the engine's text would name the
  // image.
  expect(tracked.filter(({ name }) => name === 'pullImage')).toEqual([
    { name: 'pullImage', properties: { imageName: hashString(open) } },
    { name: 'pullImage', properties: { imageName: hashString(`${open}:none`), error: 'HTTP code 404' } },
  ]);
});

// Aborting from the progress callback makes sure that the engine has already begun to answer. An
// abort before the request would take another path.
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
  // The name survives because `explainPullFailure` rewords only an `EngineError` and hands on
  // everything else as it is.
  await expect(pull).rejects.toMatchObject({ name: 'AbortError' });
});

test('a registry that isn’t open to all gets the user’s credentials', async () => {
  const { registry } = await connectDocker();
  // The engine reports the missing credentials with status 500, so the message takes the `unable
  // to pull image` form and not the one for a denied access.
  await expect(registry.imageTransfers.pullImage(connection, closed, () => {})).rejects.toThrow(
    /^unable to pull image "localhost:5001\/app": .*no basic auth credentials$/,
  );
  const known = await connectDocker({
    // Compared with the whole name, as the lookup gets the image name just as the caller gave it.
    getAuthconfigForImage: name => (name === closed ? reader : undefined),
  });
  await known.registry.imageTransfers.pullImage(connection, closed, () => {});
  expect(await known.exists(closed)).toBe(true);
  await docker.docker('rmi', closed);
});

test('a push tells of its progress as JSON; a refusal in its course is a failure', async () => {
  const { registry } = await connectDocker({
    // These credentials are wrong on purpose. They apply when a push brings no `authInfo`, so the
    // same name can be refused first and then accepted with `reader`.
    getAuthconfigForImage: () => ({ username: 'reader', password: 'wrong', serveraddress: 'localhost:5001' }),
  });
  const push = async (name: string, authInfo?: RegistryAuthConfig) => {
    const events: string[][] = [];
    await docker.docker('tag', 'busybox', name);
    // `pushImage` resolves as soon as the engine has taken the push on. Only the `end` event tells
    // that it is over, so the tag must stay until then. The promise is created before the push so
    // that an early `end` is not missed.
    const { promise, resolve } = Promise.withResolvers<void>();
    const callback: TextStreamCallback = (event, text) => {
      events.push([event, text]);
      if (event === 'end') resolve();
    };
    await registry.imageTransfers.pushImage('test.docker', name, callback, authInfo);
    await promise;
    await docker.docker('rmi', name);
    return events;
  };
  const events = await push('localhost:5000/pushed:v1');
  expect(events[0]).toEqual(['first-message', '']);
  expect(events.at(-1)).toEqual(['end', '']);
  expect(events.slice(1, -1).map(([event]) => event)).not.toContain('error');
  // Each event between the first and the last must hold a complete JSON object, or the parsing
  // fails the test.
  expect(events.slice(1, -1).map(([, text = '']) => JSON.parse(text).status)).toContainEqual(
    expect.stringContaining('v1: digest: sha256:'),
  );

  // The refusal arrives within the stream, after `pushImage` has resolved, so it shows up as an
  // `error` event and not as a rejection. `end` follows it all the same.
  expect((await push('localhost:5001/pushed')).slice(-2)).toEqual([
    ['error', expect.stringMatching(/unauthorized|no basic auth/i)],
    ['end', ''],
  ]);
  expect((await push('localhost:5001/pushed', reader)).flat()).not.toContain('error');
  // An id is refused before anything is sent to the engine, so here the call itself rejects.
  const { Id } = await registry.images.getImageInspect('test.docker', 'busybox');
  await expect(registry.imageTransfers.pushImage('test.docker', Id, () => {})).rejects.toThrow(
    'Cannot push an image without a tag',
  );
});

test('an update fetches what the registry has newer, and tells what became of each tag', async () => {
  // Each failed update is also written to the console, and two are expected here.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const { registry, tracked } = await connectDocker({
    images: {
      // Claims an update for all but `busybox:latest`, so the other tags go on to a real pull.
      checkImageUpdateStatus: async name => ({
        status: 'normal',
        updateAvailable: name !== 'busybox:latest',
        message: 'Image is up to date',
      }),
    },
  });
  // Both names now stand for the local busybox image. The registry has a different image under the
  // first, which the pull can fetch, and nothing under the second, so that pull fails.
  await docker.docker('tag', 'busybox', open);
  await docker.docker('tag', 'busybox', 'localhost:5000/none:v1');
  const before = await docker.docker('image', 'inspect', '--format={{.Id}}', open);
  // A commit without a name gives an image that has no tags.
  const dangling = await docker.docker('commit', await docker.docker('create', 'busybox', 'true'));
  // The repeated `busybox` must count once: its three tags, the dangling image and the unknown id
  // make five entries. Without the removal of duplicates there would be eight.
  const images = ['busybox', 'busybox', dangling, 'gone'].map(id => ({ engineId: 'test.docker', id }));
  const results = await registry.imageUpdates.updateImages(images);
  // Sorted, as the order of an image's tags is up to the engine.
  expect(results.toSorted((one, another) => one.imageRef.localeCompare(another.imageRef))).toEqual([
    { imageRef: 'busybox:latest', updated: false, status: 'normal', message: 'Image is up to date' },
    { imageRef: 'gone', updated: false, status: 'error', message: expect.stringContaining('No such image') },
    { imageRef: `${open}:latest`, updated: true, status: 'updated', message: 'Image updated successfully' },
    {
      ...{ imageRef: 'localhost:5000/none:v1', updated: false, status: 'error' },
      message: expect.stringContaining('not found'),
    },
    {
      ...{ imageRef: dangling, updated: false, status: 'skipped' },
      message: 'Image is dangling and cannot be checked for updates',
    },
  ]);
  expect(await docker.docker('image', 'inspect', '--format={{.Id}}', open)).not.toBe(before);
  expect(tracked.at(-1)).toEqual({
    name: 'updateImages',
    properties: { count: 5, updated: 1, upToDate: 1, skipped: 1, failed: 2 },
  });
  log.mockRestore();
});

// The only digest is `app@sha256:manifest`. It doesn't end with `sha256:configuration`, so a
// registry must have given it; it does end with `sha256:manifest`, so it proves nothing. For a
// velkor engine the answer is false whatever the id.
test.each([
  ['docker', 'sha256:configuration', true],
  // With containerd's store.
  ['docker', 'sha256:manifest', false],
  ['velkor', 'configuration', false],
] as const)(
  'the digest of an image that a %s engine calls %s proves that a registry had it: %s',
  async (type, Id, expected) => {
    const socketPath = join(await createTemporaryFolder(), 'engine.sock');
    const digests = ['app@sha256:manifest'];
    await startSocketServer(socketPath, ({ url }, response) => {
      if (url?.includes('/json')) {
        response.end(JSON.stringify({ Id, RepoTags: ['app:1'], RepoDigests: digests }));
      }
    });
    // Without an available update no pull follows, which this server could not answer.
    const checkImageUpdateStatus = vi.fn(async () => ({
      ...{ status: 'normal' as const, updateAvailable: false, message: '' },
    }));
    const { registry, connect } = await createTestContainerRegistry({ images: { checkImageUpdateStatus } });
    connect('engine', socketPath, type);
    await registry.imageUpdates.updateImages([{ engineId: 'test.engine', id: Id }]);
    expect(checkImageUpdateStatus).toHaveBeenCalledExactlyOnceWith('app:1', '1', digests, expected);
  },
);

// The statuses 401, 403 and 500 get a message of their own. Status 409 keeps the client's text,
// with its trailing space. With status 200 the pull has begun, and the failure comes as a later
// object in the stream, in either of two shapes.
test.each([
  [
    401,
    '',
    'access to image "app" is denied (401 error). Can also be that the registry requires authentication.',
  ],
  [403, '', 'access to image "app" is denied (403 error). Can also be that image does not exist.'],
  [
    500,
    '{"message":"toomanyrequests: You have reached your limit. See: https://example.com"}',
    'unable to pull image "app": toomanyrequests: You have reached your limit. See: https://example.com',
  ],
  [500, '', 'unable to pull image "app" (500 error).'],
  [409, '{"message":"busy"}', '(HTTP code 409) unexpected - busy '],
  [200, '{"status":"Pulling"}{"error":"disk full"}', 'disk full'],
  [200, '{"status":"Pulling"}{"errorDetail":{"message":"disk full"}}', 'disk full'],
])('an engine that answers %i %s fails the pull', async (status, answer, message) => {
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(socketPath, ({ url }, response) => {
    if (url?.startsWith('/images/create')) response.writeHead(status).end(answer);
  });
  const { registry, connect } = await createTestContainerRegistry();
  connect('failing', socketPath);
  const pull = registry.imageTransfers.pullImage(
    { name: 'failing', endpoint: { socketPath } },
    'app',
    () => {},
  );
  // The message must be equal as a whole; `toThrow` with a string would accept a part of it.
  await expect(pull).rejects.toMatchObject({ message });
});

test('an image that has lost its names can be deleted, also when it is in several repositories', async () => {
  const { registry } = await connectDocker();
  const names = ['localhost:5000/one', 'localhost:5000/two'];
  const container = await docker.docker('create', 'busybox', 'true');
  // Commits the container to a new image and moves both names to it, away from the image that had
  // them before.
  const build = async (): Promise<string> => {
    const id = await docker.docker('commit', container);
    for (const name of names) await docker.docker('tag', id, name);
    return id;
  };
  const id = await build();
  for (const name of names) await docker.docker('push', name);
  // The second build takes the names, but the pushes have left the first image with a digest for
  // each repository. That is the state in which an engine doesn't remove it by its id in one go.
  await build();
  // The id serves as the image to delete and as the expected id, which leads to the path that
  // removes the surplus digests first.
  await registry.images.deleteImage('test.docker', id, id);
  await expect(docker.docker('inspect', id)).rejects.toThrow(/no such object/i);
});
