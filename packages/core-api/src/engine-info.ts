export type EngineType = 'velkor' | 'docker';

/** Says from which engine a record is. */
export interface EngineOrigin {
  /** What `toEngineId` makes. */
  engineId: string;
  engineName: string;
}

export interface TypedEngineOrigin extends EngineOrigin {
  engineType: EngineType;
}

/** Names a container, image or other object on its engine. */
export interface EngineObjectRef {
  engineId: string;
  id: string;
}

/** What finds an engine's connection; a whole connection record does too. */
export interface ContainerConnectionRef {
  name: string;
  endpoint: { socketPath: string };
}

/** What engines have, as the pages list it. */
export type EngineListKind = 'containers' | 'images' | 'networks' | 'pods' | 'secrets' | 'volumes';

/** An engine that runs, but doesn't list what it has. */
export interface SilentEngine {
  engineId: string;
  name: string;
  /** What went wrong; nothing as long as it may still answer. */
  error?: string;
  /** When it was asked for what is listed of it meanwhile. */
  listed?: number;
}

export function toEngineId(providerId: string, connection: { name: string }): string {
  return `${providerId}.${connection.name}`;
}

/** Records of connections are new at every load. */
export function isSameConnection(one: ContainerConnectionRef, other: ContainerConnectionRef): boolean {
  return one.name === other.name && one.endpoint.socketPath === other.endpoint.socketPath;
}

/** A record of an engine, which leaves out, or gives as null, what isn't set. */
export type Sparse<T> = { [Field in keyof T]?: T[Field] | null };

/** An engine's own account of what it did, in whatever form that engine gives it. */
export type EngineReport = unknown;
