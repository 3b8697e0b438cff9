/*
 * Runs the operations on images, volumes, networks, secrets, manifests, pods and containers
 * against a Docker and a Velkor engine that are started once and shared by the tests. A test makes
 * its own registry, connects engines to it and then addresses them by ids such as `test.docker`,
 * or by a connection. What an operation did is checked through the registry, through the `docker`
 * command or in what the Velkor engine recorded. Where an engine has to give a particular answer,
 * a small socket server in a temporary folder plays its part. As the engines outlive each test,
 * names that are needed again have to be freed.
 */
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { startSocketServer } from '@velkor-desktop/testing/startSocketServer';
import { extract } from 'tar';
import { expect, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../testing/createTestContainerRegistry.ts';
import { startEngines } from '../testing/startEngines.ts';

const { docker, velkor } = await startEngines();

// Without an argument this replaces the function by one that prints nothing.
vi.spyOn(console, 'log').mockReturnValue();
// Real containers are started and stopped here, for which Vitest's default of five seconds can be
// too short.
vi.setConfig({ testTimeout: 30_000 });
/**
 * For operations that take a connection instead of an engine id. Names and sockets have to agree
 * with those that `connectBoth` connects.
 */
const dockerConnection = { name: 'docker', endpoint: { socketPath: docker.socketPath } };
const velkorConnection = { name: 'velkor', endpoint: { socketPath: velkor.socketPath } };

/** Without a connection named, the Velkor engine is the first. */
async function connectBoth() {
  // The name given to `connect` becomes the engine id with `test.` in front. Without a third
  // argument the engine counts as a Docker one.
  const { registry, connect } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  connect('velkor', velkor.socketPath, 'velkor');
  return registry;
}

test('images are tagged, resolved by their names and deleted name by name', async () => {
  const { images } = await connectBoth();
  const engineId = 'test.docker';
  // Without a tag the image gets `latest`, so it now has two new names, of which only one is
  // deleted below.
  await images.tagImage(engineId, 'busybox', 'localhost:5000/team/app');
  await images.tagImage(engineId, 'busybox', 'localhost:5000/team/app', 'v1');
  const resolve = async (name: string) => (await images.resolveImage(dockerConnection, name))?.repoTag;
  expect(await resolve('localhost:5000/team/app:v1')).toBe('localhost:5000/team/app:v1');
  expect(await resolve('localhost:5000/team/app')).toMatch(/:latest$/);
  // An unknown name is no error but gives `undefined`, which is also how the deletion is noticed
  // below.
  expect(await images.resolveImage(dockerConnection, 'none')).toBeUndefined();
  // The fallbacks let a missing image fail at the expectation that follows, instead of with a
  // `TypeError` here.
  const { Id = '' } = (await images.resolveImage(dockerConnection, 'busybox')) ?? {};
  expect(Id).toMatch(/^sha256:/);

  await images.deleteImage(engineId, 'localhost:5000/team/app:v1');
  expect(await resolve('localhost:5000/team/app:v1')).toBeUndefined();
  // Only the name `v1` is gone: the image can still be reached by its other name, and its history
  // has an entry with the same id.
  expect(await images.getImageHistory(engineId, 'localhost:5000/team/app')).toContainEqual(
    expect.objectContaining({ Id }),
  );
  // A Docker engine gets the short name back as it is, while for a Velkor engine it is completed
  // with registry and namespace.
  expect(await images.resolveShortnameImage(dockerConnection, 'app')).toEqual(['app']);
  expect(await images.resolveShortnameImage(velkorConnection, 'my.app')).toEqual([
    'docker.io/library/my.app',
  ]);
});

test('the name of an image stays that a container uses, or that has gone to another image', async () => {
  const { images } = await connectBoth();
  // This container is only created, never run. It serves as the source of both commits below.
  const container = await docker.docker('create', 'busybox', 'true');
  await docker.docker('commit', container, 'mine');
  const getId = async () => (await images.resolveImage(dockerConnection, 'mine'))?.Id;
  // The id that the name stood for when its deletion was asked for. `deleteImage` takes it as its
  // third argument and compares it with what the name stands for by then.
  const asked = await getId();
  // Even a container that was never started keeps its image in use.
  const user = await docker.docker('create', 'mine', 'true');
  await expect(images.deleteImage('test.docker', 'mine:latest', asked)).rejects.toThrow('is using');

  // The other message makes for another image id. The name moves to the new image, and the old one
  // stays without a name, still used by `user`.
  await docker.docker('commit', '--message=new', container, 'mine');
  const built = await getId();
  expect(built).not.toBe(asked);
  // Deleting by name alone would now hit the new image, which nobody asked to delete.
  await expect(images.deleteImage('test.docker', 'mine:latest', asked)).rejects.toThrow('another image');
  // Asked for by its id, the old image is found, but its container still holds it.
  await expect(images.deleteImage('test.docker', String(asked), asked)).rejects.toThrow('being used');
  expect(await getId()).toBe(built);
  // Now id and name belong together, and no container uses the new image, so that the deletion
  // goes through.
  await images.deleteImage('test.docker', 'mine:latest', built);
  expect(await getId()).toBeUndefined();
  await docker.docker('rm', container, user);
});

test('the digest by which an image was pulled is no tag of it, though new engines list it with these', async () => {
  // `pulled` is a reference by digest that the engine below lists among the tags as well as among
  // the digests.
  const [tag, own, pulled] = ['app:1', 'app@sha256:1', 'localhost:5000/app@sha256:1'];
  const image = { Id: 'sha256:1', RepoTags: [tag, pulled], RepoDigests: [own, pulled] };
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(socketPath, ({ url = '' }, response) => {
    // The list has to be told apart first, as its path also begins with `/images/`. The second
    // image in it has no tag but the digest, so that nothing may be left of its tags.
    if (url.startsWith('/images/json'))
      response.end(JSON.stringify([image, { ...image, RepoTags: [pulled] }]));
    else if (url.startsWith('/images/')) response.end(JSON.stringify(image));
  });
  const { registry, connect } = await createTestContainerRegistry();
  connect('engine', socketPath);
  const RepoDigests = [own, pulled];
  // The digests stay complete; only the tags lose the entry that is a digest.
  expect(await registry.imageListings.listImages()).toMatchObject([
    { RepoTags: [tag], RepoDigests },
    { RepoTags: [], RepoDigests },
  ]);
  expect(await registry.images.getImageInspect('test.engine', 'app')).toMatchObject({
    RepoTags: [tag],
    RepoDigests,
  });
});

test('the history of an image that has none is empty', async () => {
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(socketPath, ({ url }, response) => {
    // The body is valid JSON but no array, so it can't be handed on as it is. Other requests stay
    // unanswered, and the history must not wait for them.
    if (url?.endsWith('/history')) response.end('null');
  });
  const { registry, connect } = await createTestContainerRegistry();
  connect('engine', socketPath);
  expect(await registry.images.getImageHistory('test.engine', 'app')).toEqual([]);
});

test('volumes are made, inspected and removed', async () => {
  const { volumes } = await connectBoth();
  // With neither connection nor name, the volume goes to the first engine, the Velkor one, which
  // has to make up a name.
  const { Name } = await volumes.createVolume(undefined, {});
  expect(Name).not.toBe('');
  await volumes.createVolume(dockerConnection, { Name: 'data', Labels: { a: 'b' } });
  expect(await volumes.getVolumeInspect('test.docker', 'data')).toMatchObject({
    ...{ Name: 'data', Labels: { a: 'b' }, engineId: 'test.docker' },
  });
  await volumes.removeVolume('test.docker', 'data');
  // Again without a connection, so that this reaches the same first engine that made the volume.
  await volumes.deleteVolume(Name);
  await expect(volumes.getVolumeInspect('test.docker', 'data')).rejects.toThrow('no such volume');
});

test('a volume is removed from the engine that was connected, wherever a link leads by then', async () => {
  // The client has to settle on the real socket when it is connected, and not follow the path anew
  // with each request. The test swaps what is behind the path in between.
  const { registry, connect } = await createTestContainerRegistry();
  // As `/var/run/docker.sock` can be, where `/var/run` is a link, too.
  const [folder, run] = [await createTemporaryFolder(), join(await createTemporaryFolder(), 'run')];
  await symlink(folder, run);
  const socketPath = join(run, 'link.sock');
  // A relative link is resolved from the folder that really holds it. That is `folder`, not `run`,
  // so the way to the socket has to be reckoned from there.
  await symlink(relative(folder, docker.socketPath), socketPath);
  connect('link', socketPath);
  await docker.docker('volume', 'create', 'data');
  // From here on the same path belongs to another server, which would answer any request that
  // followed it again.
  await rm(socketPath);
  const other = vi.fn((_request, response) => response.end());
  await startSocketServer(socketPath, other);
  await registry.volumes.removeVolume('test.link', 'data');
  expect(other).not.toHaveBeenCalled();
  // The list is empty only if the right engine removed the volume, and if earlier tests left none
  // there either.
  expect(await docker.docker('volume', 'ls', '--quiet')).toBe('');
});

// The rows lie on both sides of each limit. A version that can't be read is treated like a new
// one.
test.each([
  ['docker', { ApiVersion: '1.41' }, false],
  ['docker', { ApiVersion: '1.42' }, true],
  ['velkor', { Version: '5.4.0-dev' }, false],
  ['velkor', { Version: '6.0.0' }, true],
  ['velkor', { Version: 'unknown' }, true],
] as const)('a %s engine %o is asked for all unused volumes: %s', async (type, version, isAsked) => {
  const asked: (string | undefined)[] = [];
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(socketPath, ({ url, method }, response) => {
    // The stream of events is left open instead of being ended with the answer that is meant for
    // other requests.
    if (url?.startsWith('/events')) return;
    // Asking for the version is no `POST`, so that only the pruning itself is recorded.
    if (method === 'POST') asked.push(url);
    response.end(JSON.stringify({ Version: '', ApiVersion: '', ...version }));
  });
  const { registry, connect } = await createTestContainerRegistry();
  connect('engine', socketPath, type);
  await registry.volumes.pruneVolumes('test.engine');
  // `encodeURIComponent` also escapes the colon, which the request has in plain form. The result
  // is `%7B%22all%22:%5B%22true%22%5D%7D`.
  const filters = encodeURIComponent('{"all":["true"]}').replace('%3A', ':');
  expect(asked).toEqual([`/volumes/prune${isAsked ? `?filters=${filters}` : ''}`]);
});

test('a host path will be created where nothing is there, and the engine is known to be here', async () => {
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  await startSocketServer(socketPath, ({ url }, response) => {
    // An engine tells the name of its host in `/info`. With a foreign one, what is missing on this
    // computer says nothing about the engine's own files.
    if (url === '/info') response.end('{"Name":"elsewhere"}');
  });
  const { registry, connect } = await createTestContainerRegistry();
  connect('here', docker.socketPath);
  connect('elsewhere', socketPath);
  const { containers } = registry;
  // Lies beside the socket in the new temporary folder, where nothing else has been put.
  const missing = join(socketPath, '..', 'missing');
  expect(await containers.createsHostPath('test.here', missing)).toBe(true);
  expect(await containers.createsHostPath('test.elsewhere', missing)).toBe(false);
  // The socket itself exists, so there is nothing to create.
  expect(await containers.createsHostPath('test.here', socketPath)).toBe(false);
  // Without a slash it is no path on the host; Docker takes such a source for the name of a
  // volume.
  expect(await containers.createsHostPath('test.here', 'missing')).toBe(false);
});

test('networks are made, inspected, changed and removed', async () => {
  const { networks } = await connectBoth();
  // Called twice with the same name, to see the second call refused.
  const create = () => networks.createNetwork(dockerConnection, { Name: 'net', Driver: 'bridge' });
  const { Id, engineId } = await create();
  await expect(create()).rejects.toThrow('already exists');
  expect(engineId).toBe('test.docker');
  expect(await networks.inspectNetwork(engineId, Id)).toMatchObject({ Name: 'net', engineType: 'docker' });
  expect(await networks.getNetworkDrivers(dockerConnection)).toContain('bridge');
  // The network belongs to the Docker engine. What counts here is only the request that the Velkor
  // engine receives, with the servers to add and to remove in separate lists.
  await networks.updateNetwork('test.velkor', Id, ['1.1.1.1'], []);
  // Holds only as long as nothing else is asked of this engine after the update.
  expect(velkor.requests.at(-1)).toMatchObject({
    operation: `POST networks/${Id}/update`,
    body: { adddnsservers: ['1.1.1.1'], removednsservers: [] },
  });
  await networks.removeNetwork(engineId, Id);
  await expect(networks.inspectNetwork(engineId, Id)).rejects.toThrow('not found');
});

test('secrets are kept by the engine that was chosen', async () => {
  const { secrets } = await connectBoth();
  const { id, engineId } = await secrets.createSecret({ provider: velkorConnection, name: 'key', data: 'ä' });
  // The letter takes two bytes in UTF-8, which gives `w6Q=`. Encoded as Latin-1 it would be
  // `5A==`, so a plain ASCII text would not show the difference.
  expect(velkor.secrets[0]?.Spec.Data).toBe(Buffer.from('ä').toString('base64'));
  expect(await secrets.inspectSecret(engineId, id)).toMatchObject({ Name: 'key', engineId: 'test.velkor' });
  await secrets.removeSecret(engineId, id);
  expect(velkor.secrets).toEqual([]);
  // An unknown engine id is refused with a rejected promise, not with an error thrown at the call.
  await expect(secrets.inspectSecret('none', id)).rejects.toThrow(
    'internal providers with engineId none has no api',
  );
});

test('manifests are for Velkor engines only', async () => {
  const { manifests } = await connectBoth();
  const name = 'localhost:5000/app';
  // No provider is named, so the engine has to be found; its id comes back and serves the calls
  // below.
  const { engineId } = await manifests.createManifest({ name, images: ['one', 'two'] });
  expect((await manifests.inspectManifest(engineId, name)).manifests).toHaveLength(2);
  await manifests.pushManifest({ name, destination: `${name}:v1` });
  await manifests.removeManifest(engineId, name);
  await expect(manifests.inspectManifest(engineId, name)).rejects.toThrow('no such object');
  // Not awaited here, so that the rejection can be examined. A provider that is named but unable
  // is refused, not replaced by one that is able.
  const refused = manifests.createManifest({ name, images: [], provider: dockerConnection });
  await expect(refused).rejects.toThrow('The matching provider does not support the Velkor API');
});

test.each([
  ['28.0.0', true],
  ['27.5.1', false],
])(
  'Docker %s with containerd’s store keeps several platforms under one name: %s',
  async (version, expected) => {
    const folder = await createTemporaryFolder();
    const socketPath = join(folder, 'engine.sock');
    // Collects the requests for tags, to show under which name the loaded list ends up.
    const named: unknown[] = [];
    const platforms = ['amd64', 'arm64'].map(architecture => ({ os: 'linux', architecture }));
    await startSocketServer(socketPath, async (request, response) => {
      // `request.url` is only a path, which `URL` can't parse without a base.
      const { pathname, searchParams } = new URL(String(request.url), 'http://engine');
      // `/images/sha256:amd64/json` splits into an empty part, `images`, the name and the
      // operation. For `/images/load` the name is `load` and there is no operation.
      const [, , name, operation] = pathname.split('/');
      if (pathname === '/info') {
        response.end(
          JSON.stringify({ ServerVersion: version, DriverStatus: [['driver-type', 'overlayfs']] }),
        );
      } else if (operation === 'json' && searchParams.has('manifests')) {
        // The digest repeats the name that was asked for, so the finished list shows which image
        // each entry came from.
        const Descriptor = { mediaType: 'manifest', digest: name, size: 7 };
        // Either image lists both platforms, but only its own is available: for `sha256:amd64`
        // that is `amd64`. If the others were not left out, the list would have four entries
        // instead of two.
        const Manifests = platforms.map(Platform => ({
          ...{ Available: name === `sha256:${Platform.architecture}`, Descriptor, ImageData: { Platform } },
        }));
        response.end(JSON.stringify({ Manifests }));
      } else if (name === 'load') {
        const file = join(folder, 'loaded.tar');
        // The body of the request is the archive. It is unpacked into the test's folder, where its
        // files are read again below.
        await writeFile(file, request);
        await extract({ file, cwd: folder });
        // The file `oci-layout` marks an archive as an OCI one. Without it the refusal comes in
        // the body of an answer with status 200, so that the status alone doesn't tell success.
        const isKnown = existsSync(join(folder, 'oci-layout'));
        response.end(isKnown ? '{"stream":"Loaded"}' : '{"error":"unrecognized image format"}');
      } else if (operation === 'tag') {
        named.push({ name, ...Object.fromEntries(searchParams) });
        response.writeHead(201).end();
      }
    });
    const { registry, connect } = await createTestContainerRegistry();
    connect('newer', socketPath);
    const provider = { name: 'newer', endpoint: { socketPath } };
    expect(await registry.manifests.canCreateManifest(provider)).toBe(expected);
    // The engine is asked for these as `sha256:amd64` and `sha256:arm64`, with the prefix
    // replaced.
    const images = ['containers-storage:amd64', 'containers-storage:arm64'];
    const creation = registry.manifests.createManifest({ name: 'localhost:5000/app:v1', images, provider });
    // The older version has to refuse the creation, so there is no archive to look into.
    if (!expected) {
      await expect(creation).rejects.toThrow('does not support');
      return;
    }
    const { Id } = await creation;
    // The list is tagged by its id once, with the name split at its tag: `localhost:5000/app` and
    // `v1`.
    expect(named).toEqual([{ name: Id, repo: 'localhost:5000/app', tag: 'v1' }]);
    // An OCI layout keeps its content under `blobs/sha256/<hash>`, which are the two halves of the
    // id.
    const list = await readFile(join(folder, 'blobs', ...Id.split(':')), 'utf-8');
    // The id is the hash of the very bytes that are stored, so any change in how the list is
    // written changes it, too.
    expect(Id).toBe(`sha256:${createHash('sha256').update(list).digest('hex')}`);
    const index = await readFile(join(folder, 'index.json'), 'utf-8');
    // The size is meant in bytes. `length` counts characters, which is the same here as the list
    // is plain ASCII.
    expect(JSON.parse(index).manifests).toMatchObject([{ digest: Id, size: list.length }]);
    expect(JSON.parse(list).manifests).toEqual(
      platforms.map(platform => ({
        ...{ mediaType: 'manifest', digest: `sha256:${platform.architecture}`, size: 7, platform },
      })),
    );
  },
);

test('a registry gets no login that is for another one', async () => {
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  const logins: unknown[] = [];
  await startSocketServer(socketPath, ({ url, headers }, response) => {
    if (!url?.includes('/manifests/')) return;
    // An absent header is recorded as `undefined`, so that a push without a login shows as well.
    logins.push(headers['x-registry-auth']);
    response.end('{}');
  });
  const login = { username: 'me', password: 'secret', serveraddress: 'ghcr.io' };
  const { registry, connect } = await createTestContainerRegistry({
    // Knows a login for one registry only, chosen by the start of the name it is asked about.
    getAuthconfigForImage: name => (name.startsWith('ghcr.io/') ? login : undefined),
  });
  connect('velkor', socketPath, 'velkor');
  const name = 'ghcr.io/me/app';
  // The local name begins with `ghcr.io/`, but the push goes elsewhere. Looking up the login by
  // `name` would hand it to the wrong registry.
  await registry.manifests.pushManifest({ name, destination: 'registry.example.com/me/app' });
  // The other way round: here only the destination belongs to the registry of the login.
  await registry.manifests.pushManifest({ name: 'localhost/app', destination: name });
  expect(logins).toEqual([undefined, btoa(JSON.stringify(login))]);
});

test('engines tell what they run on; one that fails keeps nobody from hearing of the others', async () => {
  // The failure provoked below is meant to happen, so its message is kept out of the output.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const { information } = await connectBoth();
  // Only the Velkor engine tells how much is in use; for the Docker one there are just the totals.
  expect(await information.listInfos()).toEqual([
    {
      ...{ engineId: 'test.docker', engineName: 'Test', engineType: 'docker' },
      ...{ cpus: expect.any(Number), memory: expect.any(Number) },
    },
    {
      ...{ engineId: 'test.velkor', engineName: 'Test', engineType: 'velkor', cpus: 4, cpuIdle: 90 },
      ...{ memory: 8e9, memoryUsed: 2e9, diskSize: 1e11, diskUsed: 4e10 },
    },
  ]);
  // A negative `memAvailable` can't be a real amount. The free memory is used in its place: 8 - 3
  // = 5, where the other would give 9.
  const host = { cpus: 1, cpuUtilization: { idlePercent: 1 }, memTotal: 8, memFree: 3, memAvailable: -1 };
  // Answers just the next request, after which the engine replies as before. The call under test
  // has to be the one that makes it.
  vi.spyOn(velkor.operations, 'GET info').mockReturnValueOnce({ host, store: {} });
  expect(await information.info('test.velkor')).toMatchObject({ memoryUsed: 5 });
  vi.spyOn(velkor.operations, 'GET info').mockRejectedValueOnce(new Error('broken'));
  expect((await information.listInfos()).map(({ engineId }) => engineId)).toEqual(['test.docker']);
  log.mockRestore();
});

test('a pod whose containers are only created can be started', async () => {
  const { pods, containers } = await connectBoth();
  await pods.createPod({ name: 'web' });
  // With `start: false` the container joins the pod but stays as created.
  const options = { Image: 'busybox', Cmd: ['sleep', '100'], pod: 'web', start: false };
  const { id } = await containers.createContainer('test.velkor', options);
  const stateOf = async () => {
    // Read anew at each call, as the states change with the start. The pod's state is capitalized,
    // the container's is not.
    const pod = (await pods.listPods()).find(({ Name }) => Name === 'web');
    return [pod?.Status, pod?.Containers[0]?.Status];
  };
  expect(await stateOf()).toEqual(['Created', 'created']);
  await pods.startPod('test.velkor', 'web');
  expect(await stateOf()).toEqual(['Running', 'running']);
  // Containers of the Velkor engine can be reached through the `docker` command, too, which the
  // tests use to clean up.
  await docker.docker('rm', '--force', id);
});

test.each([
  ['a container', {}],
  // With so many files, its engine is still at it when it is asked to delete it, too.
  ['one that its engine then deletes of its own accord', { HostConfig: { AutoRemove: true } }],
  ['a pod', { pod: 'backend' }],
])('deleting %s lets it end in its own way first, as a database needs to', async (_, options) => {
  const { pods, containers } = await connectBoth();
  await pods.createPod({ name: 'backend' });
  // The many files make the deletion slow. The trap is set before `ready` is printed, and the
  // short sleeps let the shell get to it soon, as it runs a trap only between commands. Exit code
  // 7 then proves an orderly end; a killed process would give 137.
  const script = 'seq 30000 | xargs touch; trap "exit 7" TERM; echo ready; while true; do sleep 0.1; done';
  const { id } = await containers.createContainer('test.velkor', {
    ...{ Image: 'busybox', Cmd: ['sh', '-c', script] },
    ...options,
  });
  // A signal sent before the trap is set would not lead to code 7, so the deletion has to wait for
  // this line.
  await eventually(async () => expect(await docker.docker('logs', id)).toBe('ready'));
  // Removing the pod has to end the containers in it just as gently.
  if ('pod' in options) await pods.removePod('test.velkor', options.pod);
  else await containers.deleteContainer('test.velkor', id);
  expect(await docker.docker('ps', '--all', '--quiet', `--filter=id=${id}`)).toBe('');
  // The container is gone and can't be inspected any more, but the engine's events still tell its
  // exit code. With `--until` the command ends instead of waiting for further events.
  const ends = [
    '--since=10m',
    `--until=${Date.now() / 1000}`,
    `--filter=container=${id}`,
    '--filter=event=die',
  ];
  expect(await docker.docker('events', ...ends, '--format={{.Actor.Attributes.exitCode}}')).toBe('7');
});

test('who creates a container hears what its engine ignores', async () => {
  const { containers } = await connectBoth();
  // On the host's network there are no ports to map, so the engine drops the bindings and says so
  // only in a warning.
  const HostConfig = { NetworkMode: 'host', PortBindings: { '80/tcp': [{ HostPort: '8080' }] } };
  const options = { Image: 'busybox', Cmd: ['true'], start: false, HostConfig };
  const { id, warnings } = await containers.createContainer('test.docker', options);
  expect(warnings).toEqual([expect.stringContaining('ports are discarded')]);
  await docker.docker('rm', id);
});

test('a copy of a container is as interactive, and has its volumes', async () => {
  const { containers } = await connectBoth();
  // Two of the binds begin with the name of a volume, the third with a path. Only the latter is a
  // mount of a host folder.
  const source = await containers.createContainer('test.docker', {
    ...{ Image: 'busybox', Cmd: ['sh'], Tty: true, OpenStdin: true, start: false },
    HostConfig: { Binds: ['data:/data', 'fixed:/fixed:ro', '/etc:/host:ro,Z'] },
  });
  const { Id } = await containers.replicateVelkorContainer(source, { engineId: 'test.velkor' }, {});
  // The engine has recorded the creations of earlier tests as well, so the last one is taken.
  // Volumes and paths go into separate fields there, and `ro,Z` becomes two options.
  expect(
    velkor.requests.findLast(({ operation }) => operation === 'POST containers/create')?.body,
  ).toMatchObject({
    ...{ image: 'busybox', command: ['sh'], terminal: true, stdin: true },
    mounts: [{ Source: '/etc', Destination: '/host', Options: ['ro', 'Z'] }],
    volumes: expect.arrayContaining([
      { Name: 'data', Dest: '/data' },
      { Name: 'fixed', Dest: '/fixed', Options: ['ro'] },
    ]),
  });
  // The shell of a copy can still be waiting for input, and a running container is removed only
  // with `--force`.
  await docker.docker('rm', '--force', source.id, Id);
});

test('a copy of a container may do no more than that one, and write where it could', async () => {
  const { containers } = await connectBoth();
  // Neither of the two security options restricts the container, so they don't stand in the way of
  // a copy. With a read-only root, the two `Tmpfs` folders are where it can write.
  const source = await containers.createContainer('test.docker', {
    ...{ Image: 'busybox', Cmd: ['true'], User: '1000:1000', WorkingDir: '/work', start: false },
    HostConfig: {
      ...{ CapDrop: ['ALL'], CapAdd: ['CAP_CHOWN'], Privileged: false, ReadonlyRootfs: true },
      Tmpfs: { '/run': 'noexec,size=64m', '/tmp': '' },
      SecurityOpt: ['no-new-privileges:false', 'apparmor=unconfined'],
    },
  });
  const { Id } = await containers.replicateVelkorContainer(source, { engineId: 'test.velkor' }, {});
  // Each entry of `Tmpfs` becomes a mount of its own, with `noexec,size=64m` split at the comma.
  const tmpfs = { Type: 'tmpfs', Source: 'tmpfs' };
  expect(
    velkor.requests.findLast(({ operation }) => operation === 'POST containers/create')?.body,
  ).toMatchObject({
    ...{ user: '1000:1000', work_dir: '/work', read_only_filesystem: true, privileged: false },
    ...{ cap_drop: ['ALL'], cap_add: ['CAP_CHOWN'] },
    mounts: [
      { ...tmpfs, Destination: '/run', Options: ['noexec', 'size=64m'] },
      { ...tmpfs, Destination: '/tmp', Options: [] },
    ],
  });
  await docker.docker('rm', source.id, Id);
});

// These options do restrict a container. A copy without them could do more than its source, so it
// is refused instead.
test.each(['no-new-privileges', 'no-new-privileges:true', 'apparmor=strict'])(
  'what protects a container by %s is not lost in silence',
  async option => {
    const { containers } = await connectBoth();
    const options = { name: 'safe', Image: 'busybox', start: false, HostConfig: { SecurityOpt: [option] } };
    const source = await containers.createContainer('test.docker', { ...options, Cmd: ['true'] });
    // Names the source, not the copy, along with the option as it was written.
    const message = `Container safe can't have the security option "${option}"`;
    const copy = containers.replicateVelkorContainer(source, { engineId: 'test.velkor' }, { name: 'copy' });
    await expect(copy).rejects.toThrow(message);
    // Frees the name `safe`, which the next option needs again.
    await docker.docker('rm', source.id);
    const SecretEnv = { PASSWORD: 'password' };
    // Creating such a container directly is refused with the same message, here with a secret in
    // its environment.
    await expect(containers.createContainer('test.velkor', { ...options, SecretEnv })).rejects.toThrow(
      message,
    );
  },
);

test.each(['docker', 'velkor'])(
  'a container that a %s engine cannot start stays, unless its name is needed again',
  async name => {
    const { containers } = await connectBoth();
    // The last parameter decides whether a container that was created but could not be started is
    // removed again.
    const create = (command: string, removesUnstarted?: boolean) =>
      containers.createContainer(
        `test.${name}`,
        { name: 'again', Image: 'busybox', Cmd: [command, '100'], Tty: true, OpenStdin: true },
        removesUnstarted,
      );
    // The order matters. The first call removes its container, so the second can use the name and
    // fails at the start, too. That one stays, and so the third call, whose command does exist,
    // fails because of the name.
    await expect(create('missing', true)).rejects.toThrow('missing');
    await expect(create('missing')).rejects.toThrow('missing');
    await expect(create('sleep')).rejects.toThrow('already in use');
    // Removes the container that was left, whichever engine made it, so that the next row finds
    // the name free.
    await docker.docker('rm', '--force', 'again');
  },
);
