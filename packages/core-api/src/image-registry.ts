import type { IconSource } from './icon-source.ts';

/** The registry of the images whose names name none. */
export const DEFAULT_REGISTRY = 'docker.io';

/** A registry of images with the user's credentials for it. */
export interface Registry extends RegistryCredentials {
  /** The registry provider, or whoever else, that the entry belongs to. */
  source: string;
  /** A name of the user's own for the registry. */
  alias?: string;
  /** Its certificate isn't verified. */
  insecure?: boolean;
}

export interface RegistryCredentials {
  /** The host and port, without a scheme. */
  serverUrl: string;
  username: string;
  /** The password or token. */
  secret: string;
}

/** What the user enters for a new registry. */
export type RegistryCreateOptions = RegistryCredentials & Partial<Registry>;

/** A well-known registry that an extension proposes. */
export interface RegistrySuggestedProvider {
  name: string;
  /** The host, without a scheme. */
  url: string;
  icon?: IconSource;
}

export interface ImageSearchOptions {
  /** The default public registry when not given. */
  registry?: string;
  query: string;
  /** At most this many results; 25 when not given. */
  limit?: number;
}

export interface ImageSearchResult {
  name: string;
  description?: string;
  star_count?: number;
  is_official?: boolean;
}

export interface ImageTagsListOptions {
  /** An image name; a tag or digest in it is ignored. */
  image: string;
}
