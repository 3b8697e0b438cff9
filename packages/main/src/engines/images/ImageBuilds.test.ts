import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';

const docker = await startDockerEngine();
afterAll(() => docker.dispose());

vi.spyOn(console, 'log').mockReturnValue();
vi.setConfig({ testTimeout: 30_000 });

/** A project of these files, from whose folder `context` an image is built. */
async function build(
  files: Record<string, string>,
  options: { containerFile?: string; target?: string } = {},
) {
  const folder = await createTemporaryFolder();
  for (const [path, content] of Object.entries(files)) {
    await mkdir(join(folder, path, '..'), { recursive: true });
    await writeFile(join(folder, path), content);
  }
  const { registry, connect } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  const callback = vi.fn();
  const context = join(folder, 'context');
  const building = registry.imageBuilds.buildImage(context, callback, { tag: 'built', ...options });
  return { building, callback, context };
}

test('builds what lies in the folder, but for what its owner keeps out, and tells how it goes', async () => {
  const { building, callback, context } = await build(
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
  );
  const reports = await building;
  const text = callback.mock.calls.filter(([event]) => event === 'stream').map(([, line]) => line);
  expect(text[0]).toBe(`Uploading the build context from ${context}...Can take a while...\r\n`);
  expect(text[1]).toBe('Building image built...\r\n');
  const output = text.join('');
  expect(output.match(/^\/app\/.*$/gm)).toEqual([
    '/app/.dockerignore',
    '/app/kept',
    '/app/secrets/public.txt',
  ]);
  expect(output).toMatch(/^0$/m);
  expect(callback).toHaveBeenLastCalledWith('finish', '');
  expect(reports).toContainEqual({ stream: 'Successfully tagged built:latest\n' });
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
  expect(output).toContain('cmd\ncmd/tool\ncmd/tool/main.go\ndocs\ndocs/@start\n');
  expect(output).not.toContain('modules');
});

test('the rules beside a Containerfile take the place of the folder’s', async () => {
  const { building, callback } = await build(
    {
      'context/app.Dockerfile': 'FROM busybox\nCOPY . /app\nRUN cd /app && find * | sort',
      'context/app.Dockerfile.dockerignore': 'secret*\napp.*',
      'context/.dockerignore': 'wanted',
      'context/secret.key': '',
      'context/wanted': '',
    },
    { containerFile: 'app.Dockerfile' },
  );
  await building;
  const output = callback.mock.calls.map(([, text]) => text).join('');
  expect(output).toContain('wanted\n');
  expect(output).not.toContain('secret.key');
  expect(output).not.toMatch(/^app\.Dockerfile/m);
});

test('fails where there is no such folder, or a file that can’t come into the image', async () => {
  const { registry, connect } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  const folder = await createTemporaryFolder();
  const buildIn = (context: string) =>
    registry.imageBuilds.buildImage(context, () => {}, { containerFile: join(folder, 'Dockerfile') });
  await writeFile(join(folder, 'Dockerfile'), 'FROM busybox\nCOPY . /');
  await expect(buildIn(join(folder, 'gone'))).rejects.toThrow(`There is no folder ${join(folder, 'gone')}`);

  await writeFile(Buffer.concat([Buffer.from(join(folder, 'caf')), Buffer.from([0xe9])]), '');
  await expect(buildIn(folder)).rejects.toThrow(`The name of ${join(folder, 'caf\uFFFD')} isn't in UTF-8`);
  await writeFile(join(folder, '.dockerignore'), 'caf?');
  await buildIn(folder);
});

test('what is built on Windows, which has no permission for it, can be run', async () => {
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  onTestFinished(() => platform.mockRestore());
  const { building, callback } = await build({
    'context/Dockerfile': 'FROM busybox\nCOPY start /\nRUN /start',
    'context/start': '#!/bin/sh\necho started',
  });
  await building;
  expect(callback).toHaveBeenCalledWith('stream', 'started\n');
});

test('a Containerfile outside of the folder gets a name there that is free', async () => {
  const { building, callback } = await build(
    {
      Containerfile: 'FROM busybox\nRUN echo outside',
      'context/Containerfile.0': 'FROM busybox\nRUN echo inside',
    },
    { containerFile: '../Containerfile' },
  );
  await building;
  expect(callback).toHaveBeenCalledWith('stream', 'outside\n');
});

test('a Containerfile that no relative path leads to, as on another drive, is taken from there', async () => {
  const containerFile = join(await createTemporaryFolder(), 'Containerfile');
  await writeFile(containerFile, 'FROM busybox\nRUN echo elsewhere');
  const { building, callback } = await build({ 'context/file': '' }, { containerFile });
  await building;
  expect(callback).toHaveBeenCalledWith('stream', 'elsewhere\n');
});

test('a build fails with what the engine says, before it starts or in its course', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const started = await build({ 'context/Dockerfile': 'FROM busybox\nRUN exit 3' });
  const message = "The command '/bin/sh -c exit 3' returned a non-zero code: 3";
  await expect(started.building).rejects.toThrow(message);
  expect(started.callback.mock.calls.slice(-2)).toEqual([
    ['error', message],
    ['finish', message],
  ]);

  const refused = await build({ 'context/Dockerfile': 'FORM busybox' });
  await expect(refused.building).rejects.toThrow('unknown instruction: FORM');
  expect(refused.callback).toHaveBeenLastCalledWith('error', expect.stringContaining('FORM'));
  log.mockRestore();
});
