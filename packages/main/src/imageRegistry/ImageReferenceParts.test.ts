/*
 * Checks how an image name is split into registry, API address, repository and tag, and which
 * names are refused.
 */
import { expect, test } from 'vitest';
import { extractImageDataFromImageName } from './ImageReferenceParts.ts';

const HUB = 'index.docker.io';

// The first part is a server only if it has a dot or colon or is `localhost`, so `velkor/app`
// stays on the default registry. `docker.io` is kept as the registry, but its address uses the API
// host. A digest wins over the tag `2`.
test.each([
  ['nginx', HUB, HUB, 'library/nginx', 'latest'],
  ['velkor/app:2', HUB, HUB, 'velkor/app', '2'],
  ['docker.io/nginx', 'docker.io', HUB, 'library/nginx', 'latest'],
  ['docker.io/velkor/app', 'docker.io', HUB, 'velkor/app', 'latest'],
  ['registry.example.com/app', 'registry.example.com', 'registry.example.com', 'app', 'latest'],
  ['localhost/app', 'localhost', 'localhost', 'app', 'latest'],
  ['localhost:5000/a/b:1.0', 'localhost:5000', 'localhost:5000', 'a/b', '1.0'],
  ['velkor/app:2@sha256:ab', HUB, HUB, 'velkor/app', 'sha256:ab'],
])('%s is at %s', (image, registry, host, name, tag) => {
  const registryURL = `https://${host}/v2`;
  expect(extractImageDataFromImageName(image)).toEqual({ registry, registryURL, name, tag });
});

test.each([
  ['', 'Image name is empty'],
  ['https://registry.example.com/app', 'Invalid image name: https://registry.example.com/app'],
  ['/app', 'Invalid image Name: /app'],
])('refuses “%s”', (image, message) => {
  expect(() => extractImageDataFromImageName(image)).toThrow(message);
});
