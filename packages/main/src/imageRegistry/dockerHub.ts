import { DEFAULT_REGISTRY } from '@velkor-desktop/core-api/image-registry';

/** Answers for that registry, both to clients and to searches. */
export const DEFAULT_REGISTRY_API_HOST = 'index.docker.io';

/** Whether a registry's location, with or without a scheme, lies in Docker Hub's domain. */
export function isDockerHub(location: string): boolean {
  const host = location.replace(/^https?:\/\//i, '').split(/[:/]/, 1)[0] ?? '';
  return `.${host.toLowerCase()}`.endsWith(`.${DEFAULT_REGISTRY}`);
}
