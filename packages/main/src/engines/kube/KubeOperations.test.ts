/*
 * Plays YAML through a real registry against a test engine that records its requests, and looks at
 * what reached it. The cases cover plain YAML, an archive with build folders, YAML that is
 * refused, and an engine too old to build. The engine is shared by all tests, so its version and
 * requests are reset before each one.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { KubePlaySource } from '@velkor-desktop/core-api/kube-play';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';
import { startEngines } from '../../testing/startEngines.ts';

const { velkor } = await startEngines();
// Some tests read the whole list of requests and one lowers the version, so neither may leak into
// the next test.
beforeEach(() => {
  velkor.version = '5.3.0';
  velkor.requests.length = 0;
});

vi.spyOn(console, 'log').mockReturnValue();
const connection = { name: 'velkor', endpoint: { socketPath: velkor.socketPath } };

async function play(source: KubePlaySource, options: { build?: boolean; replace?: boolean } = {}) {
  const { registry, connect } = await createTestContainerRegistry();
  connect('velkor', velkor.socketPath, 'velkor');
  await registry.kube.playKube(source, connection, options);
  // The last request is the play itself, as a build asks for the version before it.
  return velkor.requests.at(-1);
}

const podOf = (...images: string[]): string =>
  `kind: Pod\nmetadata:\n  name: web\nspec:\n  containers:\n${images.map(image => `  - image: ${image}\n`).join('')}`;

/** A folder with a pod's YAML, beside it what two images are built from, and the folder above it. */
async function writeProject(yaml: string, encoding?: BufferEncoding): Promise<string> {
  const folder = join(await createTemporaryFolder(), 'project');
  await mkdir(join(folder, 'app', 'src'), { recursive: true });
  await mkdir(join(folder, 'unused'));
  // The last path lies above the project. It would be found if an image named '..' were taken for
  // a folder.
  for (const path of ['app/Containerfile', 'app/src/main', 'unused/Containerfile', '../Containerfile']) {
    await writeFile(join(folder, path), '');
  }
  await writeFile(join(folder, 'pod.yaml'), yaml, encoding);
  return join(folder, 'pod.yaml');
}

// Without build the YAML arrives as it was, and no archive is made of it.
test('plays YAML from a file or a text', async () => {
  const value = podOf('busybox');
  const request = await play({ type: 'content', value }, { replace: true });
  expect(request).toMatchObject({ operation: 'POST play/kube', body: value });
  expect(request?.query.get('replace')).toBe('true');
  expect(await play({ type: 'path', value: await writeProject(value) })).toMatchObject({ body: value });
});

test.each([
  ['app:1.0', 'utf-8'],
  ['localhost:5000/team/app:1.0', 'utf-8'],
  // As PowerShell writes.
  ['registry.example.com/app@sha256:abc', 'utf16le'],
] as const)('sends along what %s is built from (%s)', async (image, encoding) => {
  const yaml = podOf(image, 'busybox');
  // The file begins with a byte order mark, and utf16le stores two bytes for each of these
  // characters. The text must come out readable in both encodings.
  const value = await writeProject(`\uFEFF${yaml}`, encoding);
  const request = await play({ type: 'path', value }, { build: true });
  const archive = String(request?.body);
  expect(archive).toContain('app/src/main');
  expect(archive).toContain('play.yaml');
  expect(archive).toContain(yaml);
  // This folder has a Containerfile too, but no image of the pod bears its name.
  expect(archive).not.toContain('unused');
});

test('builds nothing that doesn’t belong to the YAML', async () => {
  // No folder is called busybox. 'team/..' shortens to '..', and like '.' that doesn't start with
  // a word character, so it is turned away before the disk is looked at.
  for (const image of ['busybox', '..', 'team/..', '.']) {
    const yaml = podOf(image);
    const value = await writeProject(yaml);
    expect(await play({ type: 'path', value }, { build: true })).toMatchObject({ body: yaml });
  }
  // The image would fit the folder app, but text has no folder to search in.
  const value = podOf('app');
  expect(await play({ type: 'content', value }, { build: true })).toMatchObject({ body: value });
});

// The second row gets past its Service, which isn't a pod, and fails at the empty document after
// it. A list counts as an object, so the fourth row fails only for want of a kind.
test.each([
  ['a: 1\n---\n', 'invalid kubernetes resource: missing kind field'],
  ['kind: Service\n---\n', 'invalid resource'],
  ['text', 'invalid resource'],
  ['- kind: Pod', 'invalid kubernetes resource: missing kind field'],
  ['kind: pod', 'invalid kubernetes resource: pod missing spec field'],
  [
    'kind: Pod\nspec: { containers: [{ name: a }] }',
    'invalid kubernetes resource in: pod has a container without defined image',
  ],
])('refuses %j before the engine gets it', async (value, message) => {
  await expect(play({ type: 'content', value }, { build: true })).rejects.toThrow(message);
  // The version is asked for before the YAML is read, so that one request is expected, and no
  // play.
  expect(velkor.requests.map(({ operation }) => operation)).toEqual(['GET version']);
});

test('an engine that can’t build while it plays is not asked to', async () => {
  // Just below the limit, with a suffix as release candidates have.
  velkor.version = '5.2.9-rc1';
  await expect(play({ type: 'content', value: podOf('app') }, { build: true })).rejects.toThrow(
    'kube play build is not supported on velkor: Velkor 5.3.0 and above supports this feature',
  );
});
