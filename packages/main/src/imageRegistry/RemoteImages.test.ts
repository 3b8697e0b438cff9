/*
 * Runs the registry code against HTTP servers on this machine: a token registry that most tests
 * share, and small servers of their own for answers that have to be odd. `publish` fills a
 * repository with an index of two images, whose digests the tests then expect back. What was sent
 * is judged by what the servers record or echo.
 */
import { createServer } from 'node:http';
import { listen } from '@velkor-desktop/testing/listen';
import { TokenRegistry } from '@velkor-desktop/testing/TokenRegistry';
import { afterAll, expect, onTestFinished, test } from 'vitest';
import { createTestImageRegistry } from '../testing/createTestImageRegistry.ts';
import { extractImageDataFromImageName } from './ImageReferenceParts.ts';
import { MediaType } from './Manifest.ts';

/**
 * The tests keep apart by repository: `private/app` can't be read without a login, `app` can.
 */
const remote = await TokenRegistry.start();
afterAll(() => remote.dispose());

const reader = { source: 'test', username: 'reader', secret: 'secret' };

/** Publishes an image for two platforms that differ in a label. */
async function publish(repository: string, registry = remote) {
  const manifests = [];
  // The order matters: `own` below is the digest of the second image, the one for amd64, which the
  // tests expect to be chosen for this machine.
  for (const architecture of ['arm64', 'amd64']) {
    const document = JSON.stringify({ config: { Labels: { architecture } } });
    const config = await registry.push(repository, Buffer.from(document));

    const pushed = await registry.pushManifest(repository, architecture, {
      mediaType: MediaType.ociManifest,
      config: { mediaType: MediaType.ociConfig, ...config },
      layers: [],
    });
    const platform = { os: 'linux', architecture };
    manifests.push({ mediaType: MediaType.ociManifest, ...pushed, platform });
  }
  const list = await registry.pushManifest(repository, 'latest', {
    mediaType: MediaType.ociIndex,
    manifests,
  });
  // `list` is the digest of the index and `own` that of a single image in it; the update check
  // treats the two differently.
  return { image: `${registry.location}/${repository}`, list: list.digest, own: manifests[1]?.digest };
}

test('reads of an image what is meant for this machine, with the user’s login', async () => {
  const { image } = await publish('private/app');
  const { registry } = createTestImageRegistry();
  await expect(registry.images.getImageConfigLabels(image)).rejects.toThrow('Unable to get access');

  registry.registerRegistry({ ...reader, serverUrl: remote.location });
  expect(await registry.images.getImageConfigLabels(image)).toEqual({ architecture: 'amd64' });
  const tags = await registry.images.listImageTags({ image });
  expect(tags.sort()).toEqual(['amd64', 'arm64', 'latest']);

  // Where tokens are to be had is the registry's to say, also when that is without HTTPS.
  const tokens = createServer(({ headers }, response) => {
    // Sends the login back as the token, so that the result of `getToken` shows which header
    // arrived here.
    response.end(JSON.stringify({ token: headers.authorization }));
  });
  const authInfo = { authUrl: `http://localhost:${await listen(tokens)}`, scheme: 'bearer' };
  const token = await registry.client.getToken(authInfo, extractImageDataFromImageName(image), false);
  expect(token).toBe(`Basic ${btoa('reader:secret')}`);

  registry.unregisterRegistry({ ...reader, serverUrl: remote.location });
  registry.registerRegistry({ ...reader, secret: 'wrong', serverUrl: remote.location });
  // The wrong secret already fails when the token is asked for, hence the message of `getToken`
  // and not the one about access.
  const refused = registry.images.getImageConfigLabels(image);
  await expect(refused).rejects.toThrow('Required authentication. Not supported.');
});

test('knows whether there is a newer version', async () => {
  const { image, list, own } = await publish('app');
  const { images } = createTestImageRegistry().registry;
  expect(await images.findPermanentDigest(image)).toBe(list);
  // A tag that names a single image gives the digest of that image, as no index is involved.
  expect(await images.findPermanentDigest(`${image}:amd64`)).toBe(own);
  // A name with a digest is answered from the name itself, without a request.
  expect(await images.findPermanentDigest(`${image}@${own}`)).toBe(own);
  const check = (name: string, tag = 'latest', digests: string[] = [], areFromRegistry = false) =>
    images.checkImageUpdateStatus(name, tag, digests, areFromRegistry);

  expect(await check(image, 'latest', [`${image}@${list}`])).toMatchObject({ updateAvailable: false });
  // The digest of the image alone counts as old, because the comparison is with the index. The
  // registry still has that manifest, so an update is offered, and `remoteDigest` names the image
  // and not the index.
  expect(await check(image, 'latest', [`${image}@${own}`])).toEqual({
    status: 'normal',
    updateAvailable: true,
    remoteDigest: own,
    message: 'A new version is available',
  });
  // What was only built here must not be replaced by what the registry has.
  for (const digests of [[], [`other@${own}`], [`${image}@sha256:${'0'.repeat(64)}`]]) {
    // The three cases are: no digest at all, one from another repository, and one of the right
    // repository that the registry answers with 404.
    const status = await check(image, 'latest', digests);
    // An error, since only those are shown with their reasons.
    const message = expect.stringContaining('Pull the image to replace it');
    expect(status).toEqual({ status: 'error', updateAvailable: false, message });
  }
  // The registry needn't have kept what was pulled from it.
  const pulled = await check(image, 'latest', [`${image}@sha256:${'0'.repeat(64)}`], true);
  // The same unknown digest as above is now enough, since the registry isn't asked for it.
  expect(pulled).toMatchObject({ updateAvailable: true });
  // Even then the repository has to be the image's own.
  expect(await check(image, 'latest', [`other@${own}`], true)).toMatchObject({ updateAvailable: false });
  expect(await check(`${image}@sha256:ab`)).toMatchObject({ status: 'skipped' });
  expect(await check('<none>')).toMatchObject({ status: 'skipped' });
  // Nobody knows whether it is up to date.
  expect(await check('localhost/app')).toMatchObject({ status: 'skipped', updateAvailable: false });
  expect(await check('127.0.0.1:1/app')).toMatchObject({ status: 'error', updateAvailable: false });
});

// Each case takes another way through `open`: a bearer token, the login with each request, or no
// header.
test.each(['token', 'login', 'nothing'] as const)(
  'knows the images of a registry that the user has accepted as untrusted, and that asks for: %s',
  async asksFor => {
    const untrusted = await TokenRegistry.start({ isTrusted: false });
    onTestFinished(() => untrusted.dispose());
    untrusted.asksFor = asksFor;
    const { image, own } = await publish('private/app', untrusted);
    const { registry } = createTestImageRegistry();
    registry.registerRegistry({ ...reader, serverUrl: untrusted.location, insecure: true });
    const { images } = registry;
    expect(await images.listImageTags({ image })).toContain('latest');
    // With `own` as the local digest the check goes on to ask for that version too, so both of its
    // steps have to accept the certificate.
    const status = await images.checkImageUpdateStatus(image, 'latest', [`${image}@${own}`]);
    expect(status).toMatchObject({ updateAvailable: true });
    // Of an extension, nobody else checks where it comes from.
    await expect(images.getImageConfigLabels(image)).rejects.toThrow('self-signed certificate');
  },
);

test('a login goes to its registry alone, and without HTTPS only where the user has accepted that', async () => {
  const receivers: string[] = [];
  const openPort = await listen(
    createServer(({ headers }, response) => {
      // Stays out of `receivers` as long as no login or token arrives here.
      if (headers.authorization) receivers.push('open');
      response.end('{"tags":["1"]}');
    }),
  );
  // Whoever answers without HTTPS may name a server of his own that has it.
  let challenge = `Bearer realm="https://${remote.location}/token"`;
  // Asks for a login as `challenge` says at that moment, records what it gets and then sends the
  // client on to the open server.
  const closedPort = await listen(
    createServer(({ headers }, response) => {
      if (!headers.authorization) {
        response.writeHead(401, { 'www-authenticate': challenge }).end();
        return;
      }
      receivers.push(headers.authorization);
      // Another port is another origin, and on a redirect to one `fetch` drops the `Authorization`
      // header. Otherwise `open` would turn up in `receivers`.
      response.writeHead(307, { location: `http://localhost:${openPort}` }).end();
    }),
  );
  const { registry } = createTestImageRegistry();
  const listTags = (port: number) => registry.images.listImageTags({ image: `localhost:${port}/app` });
  // HTTPS fails on this port, and as the registry is on this machine, `open` tries again without
  // it. The answer to that is a success, so no login is needed.
  expect(await listTags(openPort)).toEqual(['1']);

  const entry = { ...reader, serverUrl: `localhost:${closedPort}` };
  registry.registerRegistry(entry);
  // The user's login is held back without HTTPS, so the token is one for anybody.
  expect(await listTags(closedPort)).toEqual(['1']);
  challenge = 'Basic realm="tests"';
  // With `Basic` there is no token to fall back on: the request goes out without a header and gets
  // a 401.
  await expect(listTags(closedPort)).rejects.toThrow('Unauthorized');
  expect(receivers).toEqual(['Bearer anybody']);
  registry.unregisterRegistry(entry);
  registry.registerRegistry({ ...entry, insecure: true });
  expect(await listTags(closedPort)).toEqual(['1']);
  // Once the registry is accepted as insecure, the login itself is sent, but still not passed on
  // to the open server.
  expect(receivers).toEqual(['Bearer anybody', `Basic ${btoa('reader:secret')}`]);
});

test('lists all tags, however many pages they take', async () => {
  const { images } = createTestImageRegistry().registry;
  const tags = await images.listImageTags({ image: `${remote.location}/paged` });
  // The last tag shows that the pages were followed to the end and that their order was kept.
  expect([tags.length, tags.at(-1)]).toEqual([250, '250']);
});

test('what a registry says without an end is given up', async () => {
  const { images } = createTestImageRegistry().registry;
  // The pages of one listing count against one limit together, so a listing that doesn't end fails
  // as well.
  const tags = images.listImageTags({ image: `${remote.location}/endless/paged` });
  await expect(tags).rejects.toThrow('The answer is too large');
  // Over the limit of 10,000,000 bytes. If it were read in full, the spaces would fail as invalid
  // JSON, with another message.
  const server = createServer((_, response) => response.end(Buffer.alloc(11_000_000, ' ')));
  const search = images.searchImages({ registry: `http://localhost:${await listen(server)}`, query: 'a' });
  await expect(search).rejects.toThrow('The answer is too large');
});

test('says of a website that it is no registry', async () => {
  const website = createServer((_, response) => response.end('<!doctype html>'));
  const image = `localhost:${await listen(website)}/app`;
  const { images } = createTestImageRegistry().registry;
  // The whole message is compared here, since nothing is put before it; `listImageTags` adds the
  // name of the image.
  await expect(images.getDigestFromImageName(image)).rejects.toThrow(/^Not a valid registry\.$/);
  await expect(images.listImageTags({ image })).rejects.toThrow('Not a valid registry.');
});

test('searches for images', async () => {
  const server = createServer(({ url }, response) => {
    // Expects the query to be encoded, with `&` as `%26` and the space as `+`, and 25 as the limit
    // when none is given.
    const isFound = url === '/v1/search?q=a%26b+c&n=25';
    response.writeHead(isFound ? 200 : 404).end('{"results":[{"name":"a","description":null,"stars":3}]}');
  });
  const registry = `http://localhost:${await listen(server)}`;
  const { images } = createTestImageRegistry().registry;
  // The unknown `stars` is dropped by the schema, and the null description becomes undefined,
  // which `toEqual` ignores.
  expect(await images.searchImages({ registry, query: 'a&b c' })).toEqual([{ name: 'a' }]);
  const failed = images.searchImages({ registry, query: 'other' });
  // The body would be valid here too, so the failure comes from the status alone.
  await expect(failed).rejects.toThrow('searching images. Error: Not Found');
});
