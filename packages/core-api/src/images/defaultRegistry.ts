/*
 * Cuts the default registry's prefix off image names; other names stay whole.
 */
import { DEFAULT_REGISTRY } from '../image-registry.ts';

export const DEFAULT_PREFIX = `${DEFAULT_REGISTRY}/`;

export function withoutDefaultRegistry(name: string): string {
  return name.startsWith(DEFAULT_PREFIX) ? name.slice(DEFAULT_PREFIX.length) : name;
}
