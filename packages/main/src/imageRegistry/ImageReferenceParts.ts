import { DEFAULT_REGISTRY } from '@velkor-desktop/core-api/image-registry';
import { DEFAULT_REGISTRY_API_HOST, isDockerHub } from './dockerHub.ts';

/** Where an image is. */
export interface ImageReferenceParts {
  /** The registry's host, with its port where it isn't the usual one. */
  registry: string;
  /** The address of its API. */
  registryURL: string;
  /** The image's repository in the registry. */
  name: string;
  /** The tag, or the digest of a reference that has one. */
  tag: string;
}

/** The registry that an image's name names, or the default one. */
export function extractRegistryServerFromImage(image: string): string {
  const [first = '', ...rest] = image.split('/');
  const isServer = rest.length > 0 && (/[.:]/.test(first) || first === 'localhost');
  return isServer ? first : DEFAULT_REGISTRY;
}

export function extractImageDataFromImageName(image: string): ImageReferenceParts {
  if (!image) throw new Error('Image name is empty');
  if (/^[a-z\d+.-]+:\/\//i.test(image)) throw new Error(`Invalid image name: ${image}`);

  const [, reference = image, digest] = /^([^@]*)@([^/]*)$/.exec(image) ?? [];
  const [, name = reference, tag = 'latest'] = /^(.*):([^/]*)$/.exec(reference) ?? [];
  if (name.split('/').includes('')) throw new Error(`Invalid image Name: ${name}`);

  const server = extractRegistryServerFromImage(name);
  const isNamed = name.startsWith(`${server}/`);
  const repository = isNamed ? name.slice(server.length + 1) : name;
  const host = server === DEFAULT_REGISTRY ? DEFAULT_REGISTRY_API_HOST : server;
  return {
    registry: isNamed ? server : DEFAULT_REGISTRY_API_HOST,
    registryURL: `https://${host}/v2`,
    name: isDockerHub(server) && !repository.includes('/') ? `library/${repository}` : repository,
    tag: digest ?? tag,
  };
}
