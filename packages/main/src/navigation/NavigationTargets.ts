/** Tells whether what a container engine is said to have is there. */
export interface EngineResources {
  containerExist(id: string): Promise<boolean>;
  imageExist(id: string, engineId: string, tag: string): Promise<boolean>;
  volumeExist(name: string, engineId: string): Promise<boolean>;
  podExist(kind: string, name: string, engineId: string): Promise<boolean>;
}

/** The pages of Docker Desktop extensions. */
export interface ContributedPages {
  listContributions(): readonly { name: string }[];
}

/** The pages of extensions. */
export interface WebviewPages {
  listWebviews(): readonly { id: string }[];
}

export interface ProviderIds {
  /** The id by which the page knows the provider that its extension calls so. */
  getMatchingProviderInternalId(providerId: string): string;
}

// Under these symbols the container holds them. Where it lacks one, there is nothing of that kind to open.
export const EngineResources = Symbol.for('EngineResources');
export const ContributedPages = Symbol.for('ContributedPages');
export const WebviewPages = Symbol.for('WebviewPages');
export const ProviderIds = Symbol.for('ProviderIds');
