import { withoutDefaultRegistry } from './defaultRegistry.ts';
import { splitImageName } from './splitImageName.ts';

/**
 * The same for all ways to write a name: some engines shorten those of their images, and people leave out the tag, or write it
 * before a digest, where engines ignore it.
 */
export function toFamiliarName(name: string): string {
  const familiar = withoutDefaultRegistry(name)
    .replace(/^library\//, '')
    .replace(/:[^/@]*@/, '@');
  return splitImageName(familiar).tag === undefined ? `${familiar}:latest` : familiar;
}
