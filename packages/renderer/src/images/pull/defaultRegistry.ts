/** The registry of the images whose names name none. */
export const DEFAULT_REGISTRY = 'docker.io';

export const DEFAULT_PREFIX = `${DEFAULT_REGISTRY}/`;

export function withoutDefaultRegistry(name: string): string {
  return name.startsWith(DEFAULT_PREFIX) ? name.slice(DEFAULT_PREFIX.length) : name;
}
