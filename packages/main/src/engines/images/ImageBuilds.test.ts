/*
 * Sends image builds to the engines started at the top and checks what lands in the image, what
 * the callback hears and how the promise settles. Most tests go through `build`, which writes a
 * small project to a new folder, connects a new registry to one engine and hands back the build
 * while it still runs. Others connect a registry themselves, to build several times or from
 * unusual folders. The images print their own contents with `RUN`, so the assertions read the
 * build output. The engines are shared by all tests.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { connect as connectTo, createServer, type Socket } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { BuildImageOptions } from '@velkor-desktop/api';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startImageRegistry } from '@velkor-desktop/testing/startImageRegistry';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Logins } from '../../imageRegistry/RegistryCredentials.ts';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';
import { startEngines } from '../../testing/startEngines.ts';

/**
 * Awaited at module level, so both engines answer before the first test runs. The registry on the
 * next line needs `engines.docker`, hence the order.
 */
const engines = await startEngines();
await startImageRegistry(engines.docker);
/** A Docker engine fetches the files that it needs, others get an archive. */
const TYPES = ['docker', 'velkor'] as const;

// Only `console.log` is silenced for the whole file. Tests that want `console.error` quiet mock it
// themselves and restore it at their end.
vi.spyOn(console, 'log').mockReturnValue();
vi.setConfig({ testTimeout: 30_000 });

/** A project of these files, from whose folder `context` an image is built. */
async function build(
  files: Record<string, string>,
  options: BuildImageOptions = {},
  type: (typeof TYPES)[number] = 'docker',
  logins: Logins = {},
) {
  const folder = await createTemporaryFolder();
  for (const [path, content] of Object.entries(files)) {
    // `join(folder, path, '..')` is the parent of the file: `context/secrets/key` gives
    // `context/secrets`. With `recursive`, a folder that an earlier file has already made is no
    // error.
    await mkdir(join(folder, path, '..'), { recursive: true });
    await writeFile(join(folder, path), content);
  }
  const { registry, connect } = await createTestContainerRegistry({ getRegistryConfig: async () => logins });
  // The first argument also names the engine for later lookups: `docker` is found as
  // `test.docker`. It is the registry's one connection, so a build without `provider` goes there.
  connect(type, engines[type].socketPath, type);
  const callback = vi.fn();
  const context = join(folder, 'context');
  const building = registry.imageBuilds.buildImage(context, callback, { tag: 'built', ...options });
  // Joins the text of every event, so a message of `error` or `finish` shows up here as well as
  // the output.
  const read = () => callback.mock.calls.map(([, text]) => text).join('');
  // `building` sits inside an object because an async function that returned the bare promise
  // would wait for it. This way a test can cancel the build, or expect its rejection, while it
  // runs.
  return { building, callback, context, read, registry };
}

test.each(TYPES)('builds what lies in the folder, but for what its owner keeps out (%s)', async type => {
  // Of the two files in `secrets` the exception brings back one, and `a.log` falls to `*.log`. The
  // Containerfile is kept out of `COPY` and must steer the build all the same. `target` stops at
  // `base`: the stage after it runs `false` and would fail the build.
  const { building, callback, context, registry } = await build(
    {
      'context/Containerfile':
        'FROM busybox AS base\nCOPY . /app\nRUN find /app -type f | sort && stat -c %u /app/kept\nFROM base\nRUN false',
      'context/.dockerignore': '*.log\nsecrets\n!secrets/public.txt\nContainerfile\n',
      'context/kept': '',
      'context/a.log': '',
      'context/secrets/key': '',
      'context/secrets/public.txt': '',
    },
    { containerFile: 'Containerfile', target: 'base' },
    type,
  );
  const reports = await building;
  // Only `stream` events count here. The first two are the lines that `buildImage` sends itself,
  // before any output of the engine.
  const text = callback.mock.calls.filter(([event]) => event === 'stream').map(([, line]) => line);
  expect(text[0]).toBe(`Uploading the build context from ${context}...Can take a while...\r\n`);
  expect(text[1]).toBe('Building image built...\r\n');
  const output = text.join('');
  expect(output.match(/^\/app\/.*$/gm)).toEqual([
    '/app/.dockerignore',
    '/app/kept',
    '/app/secrets/public.txt',
  ]);
  // `stat -c %u` prints the owner's number: files belong to root in the image, whoever owns them
  // on the host.
  expect(output).toMatch(/^0$/m);
  expect(callback).toHaveBeenLastCalledWith('finish', '');
  // The inspected `Id` is renamed to `ID`, the spelling in the `aux` report, so that both can be
  // compared directly.
  const { Id: ID } = await registry.images.getImageInspect(`test.${type}`, 'built');
  expect(reports).toContainEqual(expect.objectContaining({ aux: { ID } }));
});

test('an exception from what is kept out may begin with a wildcard; capitals count', async () => {
  const { building, callback } = await build({
    'context/Dockerfile': 'FROM busybox\nCOPY . /app\nRUN cd /app && find * | sort',
    'context/.dockerignore': '*\n!**/*.go\n!./docs\nDOCS',
    'context/cmd/tool/main.go': '',
    'context/cmd/tool/notes': '',
    'context/docs/@start': '',
    'context/modules/large': '',
  });
  await building;
  const output = callback.mock.calls.map(([, text]) => text).join('');
  // These lines must follow each other directly. `cmd/tool/notes` would sort between `main.go` and
  // `docs`, so the match also proves that it was left out.
  expect(output).toContain('cmd\ncmd/tool\ncmd/tool/main.go\ndocs\ndocs/@start\n');
  expect(output).not.toContain('modules');
});

test.each(TYPES)('the rules beside a Containerfile take the place of the folder’s (%s)', async type => {
  // The two rule files contradict each other on purpose: if the folder's `.dockerignore` counted
  // too, `wanted` would be missing. `app.*` covers both the Containerfile and its own rules.
  const { building, read } = await build(
    {
      'context/app.Dockerfile': 'FROM busybox\nCOPY . /app\nRUN cd /app && find * | sort',
      'context/app.Dockerfile.dockerignore': 'secret*\napp.*',
      'context/.dockerignore': 'wanted',
      'context/secret.key': '',
      'context/wanted': '',
    },
    { containerFile: 'app.Dockerfile' },
    type,
  );
  await building;
  expect(read()).toContain('wanted\n');
  expect(read()).not.toMatch(/^(secret|app)/m);
});

test.each(TYPES)(
  'fails where there is no such folder, or a file that can’t come into the image (%s)',
  async type => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    const { registry, connect } = await createTestContainerRegistry();
    connect(type, engines[type].socketPath, type);
    const folder = await createTemporaryFolder();
    // The Containerfile is given by its full path, so it exists even when `context` doesn't, and
    // the folder alone is what's missing.
    const buildIn = (context: string) =>
      registry.imageBuilds.buildImage(context, () => {}, { containerFile: join(folder, 'Dockerfile') });
    await writeFile(join(folder, 'Dockerfile'), 'FROM busybox\nCOPY . /');
    await expect(buildIn(join(folder, 'gone'))).rejects.toThrow(`There is no folder ${join(folder, 'gone')}`);

    // A lone byte 0xE9 is no valid UTF-8. The path has to be a Buffer, since a string would be
    // encoded on writing and give a valid name. The message shows U+FFFD in its place.
    await writeFile(Buffer.concat([Buffer.from(join(folder, 'caf')), Buffer.from([0xe9])]), '');
    await expect(buildIn(folder)).rejects.toThrow(`The name of ${join(folder, 'caf\uFFFD')} isn't in UTF-8`);
    // `?` stands for one character and so matches the undecodable one. Once the file is kept out,
    // its name no longer matters and the same folder builds.
    await writeFile(join(folder, '.dockerignore'), 'caf?');
    await buildIn(folder);
    log.mockRestore();
  },
);

test.each(TYPES)(
  'a link to rules that lie elsewhere brings nothing of them into the image (%s)',
  async type => {
    const { registry, connect } = await createTestContainerRegistry();
    connect(type, engines[type].socketPath, type);
    const folder = await createTemporaryFolder();
    const context = join(folder, 'context');
    await mkdir(context);
    await writeFile(join(folder, 'key'), 'secret');
    // The link leads out of the context to a file whose text, `secret`, is also a valid rule. Read
    // as a rule, it keeps the file `secret` out.
    await symlink('../key', join(context, '.dockerignore'));
    for (const name of ['secret', 'kept']) await writeFile(join(context, name), '');
    // `ls` would show the file `secret`, and `grep` would print the text of the rules if it had
    // come along, so one check for the word covers both. `|| true` lets the build go on when
    // `grep` finds nothing to read.
    await writeFile(
      join(context, 'Dockerfile'),
      'FROM busybox\nCOPY . /app\nRUN cd /app; ls; grep . .dockerignore || true',
    );
    const callback = vi.fn();
    await registry.imageBuilds.buildImage(context, callback);
    const output = callback.mock.calls.map(([, text]) => text).join('');
    expect(output).toContain('kept\n');
    expect(output).not.toContain('secret');
  },
);

test('what BuildKit ignores or refuses is done nevertheless', async () => {
  const files = { 'context/Dockerfile': 'FROM busybox\nRUN df -k /dev/shm' };
  // The size is in bytes while `df -k` counts in KiB: 1024 * 1024 bytes show up as 1024.
  const small = await build(files, { shmsize: 1024 * 1024 });
  await small.building;
  expect(small.read()).toMatch(/^shm +1024 /m);
  await (await build(files, { networkmode: 'bridge' })).building;
});

test('what lies beside the files that are copied is nobody’s business, unless links may lead there', async () => {
  const { registry, connect } = await createTestContainerRegistry();
  connect('docker', engines.docker.socketPath);
  const folder = await createTemporaryFolder();
  await mkdir(join(folder, 'version'));
  await writeFile(join(folder, 'version', 'café, small'), '');
  // Rewrites the Dockerfile in the same folder for each call. The JSON form of `COPY` is needed
  // for names with a space, such as `café, small`.
  const copy = async (...names: string[]) => {
    const lines = [
      'FROM busybox',
      `COPY ${JSON.stringify([...names, '/app/'])}`,
      'RUN find /app -type f | sort',
    ];
    await writeFile(join(folder, 'Dockerfile'), lines.join('\n'));
    const callback = vi.fn();
    await registry.imageBuilds.buildImage(folder, callback);
    return callback;
  };
  // Its name can't come into an image.
  const beside = Buffer.concat([Buffer.from(join(folder, 'beside')), Buffer.from([0xe9])]);
  // Sending this file would fail the build, as an earlier test shows, so success means that only
  // the copied path was looked at.
  await writeFile(beside, '');
  expect(await copy('version/café, small')).toHaveBeenCalledWith('stream', '/app/café, small\n');

  // The file has to go before links come in: to follow them, a build may need more of the folder
  // than the names in `COPY`.
  await rm(beside);
  await symlink('version', join(folder, 'current'));
  // Leads through two links: `a.conf` to `current/café, small`, and `current` to `version`. `find
  // -type f` lists no links, so both names must have arrived as real files.
  await symlink('current/café, small', join(folder, 'a.conf'));
  const callback = await copy('*.conf', 'current/café, small');
  expect(callback).toHaveBeenCalledWith('stream', '/app/a.conf\n/app/café, small\n');
});

test.each(TYPES)(
  'what is built on Windows can be run by all, and changed only by its owner (%s)',
  async type => {
    const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
    // There, all files look as if everybody might write them, and nobody run them.
    const umask = process.umask(0);
    // Platform and umask belong to the whole process. Registered before anything can fail, so that
    // later tests get the old values back.
    onTestFinished(() => {
      platform.mockRestore();
      process.umask(umask);
    });
    // With umask 0 the script is written as 666 and its folder as 777, so without a correction it
    // couldn't be started. Both must come out as 755.
    const files = {
      'context/Dockerfile':
        'FROM busybox\nCOPY . /app\nRUN /app/bin/start && stat -c %a /app/bin /app/bin/start',
      'context/bin/start': '#!/bin/sh\necho started',
    };
    const { building, read } = await build(files, {}, type);
    await building;
    expect(read()).toContain('started\n755\n755\n');
  },
);

test.each(TYPES)('a Containerfile may lie outside of the folder (%s)', async type => {
  // `../Containerfile` is relative to the context. The similarly named file inside prints
  // something else, so the output tells which of the two was built.
  const { building, callback } = await build(
    {
      Containerfile: 'FROM busybox\nRUN echo outside',
      'context/Containerfile.0': 'FROM busybox\nRUN echo inside',
    },
    { containerFile: '../Containerfile' },
    type,
  );
  await building;
  expect(callback).toHaveBeenCalledWith('stream', 'outside\n');
});

test('a Containerfile that no relative path leads to, as on another drive, is taken from there', async () => {
  const containerFile = join(await createTemporaryFolder(), 'Containerfile');
  await writeFile(containerFile, 'FROM busybox\nRUN echo elsewhere');
  // The context holds no Containerfile at all, so the instructions can come only from the absolute
  // path.
  const { building, callback } = await build({ 'context/file': '' }, { containerFile });
  await building;
  expect(callback).toHaveBeenCalledWith('stream', 'elsewhere\n');
});

test('a build fails with what the engine says, before it starts or in its course', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const started = await build({ 'context/Dockerfile': 'FROM busybox\nRUN exit 3' });
  // Engines have various words for the rest.
  const message = /\/bin\/sh -c exit 3.*: exit code: 3$/;
  await expect(started.building).rejects.toThrow(message);
  // A step that fails is heard twice: as the engine's `error` report, and as the `finish` that
  // `buildImage` sends before it rejects.
  expect(started.callback.mock.calls.slice(-2)).toEqual([
    ['error', expect.stringMatching(message)],
    ['finish', expect.stringMatching(message)],
  ]);

  // Refused before there is any output to read, so `error` is the last event and no `finish`
  // follows.
  const refused = await build({ 'context/Dockerfile': 'FORM busybox' }, {}, 'velkor');
  await expect(refused.building).rejects.toThrow('unknown instruction: FORM');
  expect(refused.callback).toHaveBeenLastCalledWith('error', expect.stringContaining('FORM'));
  log.mockRestore();
});

test('builds Containerfiles of today, for the platform and with the values that are asked for', async () => {
  // `tools` runs on the builder's own processor, while `TARGETARCH` names the one asked for. The
  // final stage only copies a file, so nothing for arm64 has to be run.
  const { building, read, registry } = await build(
    {
      'context/Dockerfile': `FROM --platform=$BUILDPLATFORM busybox AS tools
ARG TARGETARCH
ARG VERSION
RUN --mount=type=cache,target=/cache echo "$TARGETARCH $VERSION" > /told && cat /told
FROM scratch
COPY --from=tools --chmod=600 /told /`,
    },
    { platform: 'linux/arm64', buildargs: { VERSION: '2' }, labels: { team: 'blue' } },
  );
  const reports = await building;
  expect(read()).toContain('[tools 2/2] RUN --mount=type=cache');
  // The leading line break picks the printed line itself, not the step's heading, which repeats
  // the command.
  expect(read()).toContain('\narm64 2\n');
  const id = reports.findLast(({ aux }) => aux)?.aux?.ID;
  expect(await registry.images.getImageInspect('test.docker', 'built')).toMatchObject({
    ...{ Id: id, Architecture: 'arm64', Config: { Labels: { team: 'blue' } } },
  });
});

test('an image for another processor than the one asked for is a failure, unless the Containerfile asks for it', async () => {
  const [here, other] = process.arch === 'arm64' ? ['arm64', 'amd64'] : ['amd64', 'arm64'];
  const files = { 'context/Dockerfile': 'FROM busybox\nLABEL a=b' };
  const options = { platform: `linux/${other}` };
  const { building, callback } = await build(files, options, 'velkor');
  // The check comes after the build, yet within the part that reports through `finish`, so the
  // message arrives there and in the rejection.
  const message = `The image is for linux/${here}, not for linux/${other}`;
  await expect(building).rejects.toThrow(message);
  expect(callback).toHaveBeenLastCalledWith('finish', expect.stringContaining(message));
  await (await build(files, { platform: `linux/${here}` }, 'velkor')).building;
  // The same mismatch passes here, since the platform is written in the Containerfile itself.
  const own = { 'context/Dockerfile': `FROM --platform=linux/${here} busybox\nLABEL a=b` };
  await (await build(own, options, 'velkor')).building;
});

test('a registry that isn’t open to all gets its own login, and no other', async () => {
  const files = { 'context/Dockerfile': 'FROM localhost:5001/app\nRUN echo pulled' };
  const login = { username: 'reader', password: 'secret' };
  // Same host but another port makes another registry: this login must not be used for it, and the
  // pull is refused.
  const refused = await build(files, {}, 'docker', { 'localhost:5000': login });
  await expect(refused.building).rejects.toThrow('401 Unauthorized');
  const { building, callback } = await build(files, {}, 'docker', { 'localhost:5001': login });
  await building;
  expect(callback).toHaveBeenCalledWith('stream', expect.stringContaining('pulled\n'));
});

test('what a cancelled build has begun ends with it', async () => {
  const abortController = new AbortController();
  const { building } = await build(
    { 'context/Dockerfile': 'FROM busybox\nRUN sleep 1000' },
    { abortController },
  );
  const { docker } = engines;
  // `--pid=host` lets `ps` see the processes of builds too. The container sleeps 900 seconds, not
  // 1000, so that it isn't taken for the build's own step.
  await docker.docker('run', '--detach', '--name=watch', '--pid=host', 'busybox', 'sleep', '900');
  const listProcesses = () => docker.docker('exec', 'watch', 'ps');
  // Cancels only once the step really runs, else the test could pass without anything to stop. The
  // end is polled for too, as the process may outlast the rejection for a moment.
  await expect.poll(listProcesses).toContain('sleep 1000');
  abortController.abort();
  await expect(building).rejects.toMatchObject({ name: 'AbortError' });
  await expect.poll(listProcesses).not.toContain('sleep 1000');
});

/** Newer engines have no `POST /session`, and take calls without an upgrade. */
async function startNewerEngine() {
  // A proxy on its own socket before the Docker engine. The first bytes of a connection decide
  // whether it is refused, translated into an upgrade or passed on as it is. It registers a
  // clean-up with `onTestFinished`, so it can be called only within a running test.
  const socketPath = join(await createTemporaryFolder(), 'engine.sock');
  const clients: Socket[] = [];
  const server = createServer(client => {
    clients.push(client);
    client.once('data', async head => {
      // Holds back what follows the first chunk until `pipe` below resumes the client, so nothing
      // is lost while the engine is being connected.
      client.pause();
      if (head.toString('latin1').startsWith('POST /session')) {
        client.end('HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n');
        return;
      }
      const engine = connectTo(engines.docker.socketPath);
      for (const [one, other] of [[client, engine] as const, [engine, client] as const]) {
        // A socket error without a listener would end the process. Either side that closes takes
        // the other with it.
        one.on('error', () => {}).on('close', () => other.destroy());
      }
      // `PRI ` begins the preface of HTTP/2. The engine behind expects an upgrade first, so the
      // proxy asks for it, swallows the answer's head and passes on only what follows its blank
      // line.
      if (head.toString('latin1').startsWith('PRI ')) {
        engine.write('POST /grpc HTTP/1.1\r\nHost: engine\r\nConnection: Upgrade\r\nUpgrade: h2c\r\n\r\n');
        let answer = Buffer.alloc(0);
        // Its head can come in pieces.
        while (!answer.includes('\r\n\r\n'))
          answer = Buffer.concat([answer, ...(await once(engine, 'data'))]);
        // `once` leaves the socket flowing with no listener, which would drop data. Paused, it
        // waits for `pipe`.
        engine.pause();
        client.write(answer.subarray(answer.indexOf('\r\n\r\n') + 4));
      }
      engine.write(head);
      engine.pipe(client).pipe(engine);
    });
  });
  await once(server.listen(socketPath), 'listening');
  onTestFinished(() => void server.close());
  /** Like an engine that is killed: it says nothing more, and its connections end one after the other. */
  const hangUp = async (): Promise<void> => {
    // All are corked first, so that none says anything more while the others are destroyed, 20 ms
    // apart.
    for (const client of clients) client.cork();
    for (const client of clients) {
      client.destroy();
      await sleep(20);
    }
  };
  return { socketPath, hangUp };
}

test('an engine whose build sessions are calls gets files and logins, and can lose the connection', async () => {
  const login = { username: 'reader', password: 'secret' };
  const { registry, connect } = await createTestContainerRegistry({
    getRegistryConfig: async () => ({ 'localhost:5001': login }),
  });
  const { socketPath, hangUp } = await startNewerEngine();
  connect('newer', socketPath);
  const folder = await createTemporaryFolder();
  // Five million bytes can't arrive in one piece. The checksum computed inside the image shows
  // whether they were put together rightly.
  await writeFile(join(folder, 'large'), Buffer.alloc(5_000_000, 'velkor'));
  const build = async (command: string, abortController?: AbortController) => {
    await writeFile(join(folder, 'Dockerfile'), `FROM localhost:5001/app\nCOPY large /\nRUN ${command}`);
    const callback = vi.fn();
    return { callback, building: registry.imageBuilds.buildImage(folder, callback, { abortController }) };
  };
  const { callback, building } = await build('md5sum < /large');
  await building;
  const sum = createHash('md5')
    .update(await readFile(join(folder, 'large')))
    .digest('hex');
  expect(callback).toHaveBeenCalledWith('stream', expect.stringContaining(`${sum}  -`));

  for (const [end, expected] of [
    [(controller: AbortController) => controller.abort(), { name: 'AbortError' }],
    [hangUp, { message: 'The connection to the engine was lost' }],
  ] as const) {
    const abortController = new AbortController();
    const { callback, building } = await build('echo begun; sleep 1000', abortController);
    // The step's heading has `begun;` and only its output has `begun` with a line break, so this
    // waits for the running command.
    await expect.poll(() => callback.mock.calls.join()).toContain('begun\n');
    // Not awaited yet: `hangUp` takes a while, and the build may reject meanwhile, so the
    // expectation has to be attached first.
    const ending = end(abortController);
    await expect(building).rejects.toMatchObject(expected);
    await ending;
  }
});
